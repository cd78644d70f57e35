#pragma once

#include "stock/ProdutoAtual.h"

/// Which products a lookup may find, as a condition on `e`.
inline Sql ProdutosAdmitidos(const PedidoDeProduto& pedido)
{
    return !pedido.condicaoAuxiliar.vazio() ? pedido.condicaoAuxiliar
        : pedido.inativos                   ? Sql("e.codigo > 0")
                                            : Sql("e.situacao = 'A'");
}

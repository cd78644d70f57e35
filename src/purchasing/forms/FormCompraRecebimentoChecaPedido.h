#pragma once

#include "core/forms/FormRegLancto.h"
#include "purchasing/PedidoCompra.h"

/// How a delivery differs from its order. It only shows and prints.
class TFormCompraRecebimentoChecaPedido : public TFormRegLancto<RestricaoDoPedido> {
public:
    explicit TFormCompraRecebimentoChecaPedido(const TelaChecaPedido& tela);

private:
    void FormShow() override { Foca(grid); }

    TVisor* GetNumero = cria<TVisor>("GetNumero");
    TVisor* GetFornecedor = cria<TVisor>("GetFornecedor");
    TVisor* GetEmissao = cria<TVisor>("GetEmissao");
    TVisor* GetValor = cria<TVisor>("GetValor", Qt::AlignRight);
};

#pragma once

#include "purchasing/PedidoCompra.h"
#include "purchasing/recebimento/Recebimento.h"

// A receipt beside its order.

struct SaldoDoPedido {
    int fornecedor = 0; ///< 0 when there is no such order.
    std::vector<ItemDeCompra> itens;
};

/// What no purchase, finished or not, has taken of the order yet: a line for each product, in stock units.
SaldoDoPedido ItensAReceber(Banco& banco, int pedido);

/// An invoice from another supplier than the order's needs a supervisor, once. A refusal ends the operation.
void LiberaFornecedorDiferente(Recebimento& compra, const tPedidoCoDao& pedido);

/// The quantities and prices that differ, and the products that only one of the two has.
QList<RestricaoDoPedido> AnalisaPedido(const Recebimento& compra, const tPedidoCoDao& pedido);

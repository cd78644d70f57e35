#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

// The terms that an order is given just before it is saved.

/// Whether an order may name a species, and why not.
struct EspecieOferecida {
    bool permitida = true;
    QString restricoes;

    void recusa(const QString& motivo)
    {
        permitida = false;
        restricoes += " " + motivo + " |";
    }
};

struct EspeciesOferecidas {
    EspecieOferecida cheque, carteira, boleto, cartao, credito;
};

/// By the plan, then the customer's segment, which has the last word over the plan, then the store's minimum values
/// for the order's `total` and instalments, and its nature.
EspeciesOferecidas EspeciesDoPedido(Banco& banco, const tve_Venda& pedido);

/// What a stored order has was paid, and only a person changes it. Any other is proposed the least that its plan asks,
/// unless it has more.
Currency EntradaSugerida(const tve_Venda& pedido);

/// Warns and ends the operation unless the order's total, down payment, instalments and species hold together.
void ConfereFinalizacao(const tve_Venda& pedido);

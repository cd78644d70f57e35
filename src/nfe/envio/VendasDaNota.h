#pragma once

#include "platform/Banco.h"

/// A sale or an order that an invoice documents.
struct VendaDaNota {
    bool pedido = false;
    int numero = 0; ///< As its list shows it.
    bool cancelada = false;
    QString outroCliente; ///< Who has the order now, when the invoice is made out to somebody else.

    QString nome() const { return (pedido ? "Pedido de Venda n° " : "Venda n° ") + QString::number(numero); }
};

QList<VendaDaNota> VendasDaNota(Banco& banco, int nota);

/// Ends the operation when what the invoice documents was cancelled or reversed, or given to another customer.
void ExigeVendasDaNota(Banco& banco, int nota);

#pragma once

#include "platform/Banco.h"

/// A sale or an order that an invoice documents.
struct VendaDaNota {
    bool pedido = false;
    int numero = 0; ///< As its list shows it.
    bool cancelada = false;
    bool fechado = false;           ///< An order that is billed no more.
    bool semOutroDocumento = false; ///< A till's sale without coupon, nor an NFC-e that stands.
    QString outroCliente;           ///< Who has the order now, when the invoice is made out to somebody else.

    QString nome() const { return (pedido ? "Pedido de Venda n° " : "Venda n° ") + QString::number(numero); }
};

QList<VendaDaNota> VendasDaNota(Banco& banco, int nota);

/// An internal movement that an invoice documents, and whose goods have moved.
struct MovimentoDaNota {
    int numero = 0;
    bool estornado = false; ///< All of them are back where they were.
};

QList<MovimentoDaNota> MovimentosDaNota(Banco& banco, int nota);

/// Ends the operation when what the invoice documents was cancelled or reversed, given to another customer, or has less
/// goods left than it states.
void ExigeVendasDaNota(Banco& banco, int nota);

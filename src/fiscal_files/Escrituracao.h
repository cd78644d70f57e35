#pragma once

#include "fiscal_files/RegrasFiscais.h"

// The fiscal books: exits in `fc_regs`, entries in `fc_rege`. Booking a document again replaces its booking under the
// same code. Each routine works whole or not at all, inside the caller's transaction when there is one.

/// Books a sale's NFC-e, as cancelled unless its latest event says that it is valid. Throws when it has no event.
void Escrit_EscrituraNFCe(Banco& banco, int venda);

/// Books an invoice, or takes it out of the book when it is of model "00" or an NF-e that is not authorised.
/// A cancelled one stays as its cancellation left it.
void Escrit_EscrituraNFe(Banco& banco, int nota);

/// Books a finished purchase, and gives its freight document the matching CFOP.
void Escrit_EscrituraEntrada(Banco& banco, int compra);
/// The same, by rules that were read before.
void Escrit_EscrituraEntrada(Banco& banco, int compra, const RegrasFiscais& regras);

/// Books again the current store's invoices and purchases of those days that older rules had booked.
/// It stops at the first that fails, keeping those before it.
void Escrit_ReescrituraPeriodo(Banco& banco, QDate dataIni, QDate dataFim);

/// Marks an invoice and its booking cancelled.
void CancelaEscritNFe(Banco& banco, int nota);

struct NFCeEscriturada {
    int numero;
    int serie;
    int filial;
};

/// Marks an NFC-e's booking cancelled, when it has one.
void CancelaEscritNFCe(Banco& banco, const NFCeEscriturada& nfce);

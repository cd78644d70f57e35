#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// Asks whether the counts made since the day of entry, where the goods came in, had them already; true when there was
/// no such count. For before the transaction.
bool ContagensTinhamAsMercadorias(Banco& banco, const Recebimento& compra);

/// Posts a purchase's goods to stock, and gives its products their new cost and exit taxes. It runs in the transaction
/// that has just saved the purchase under that code, with the products and their slaughter parts locked. `contado` is
/// the answer above.
void DaEntradaNaCompra(Banco& banco, const Recebimento& compra, int codigo, const QDateTime& momento,
                       bool contado);

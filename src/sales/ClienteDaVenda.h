#pragma once

#include "platform/Banco.h"

/// The 13-digit barcode of this store's card for a customer code, or the customer code on a card.
/// "0", after a warning, for what is neither.
QString CodBarrasCliente(const QString& texto);

/// Asks for the customer's card and answers the customer's code; 0 without a card of this store.
int PerguntaCartaoCliente();

/// The interstate ICMS rate of the customer's state; 0 for a customer of the store's own.
Currency PegaAliqInterUF(Banco& banco, int cliente);

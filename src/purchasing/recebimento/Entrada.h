#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// Posts a purchase's goods to stock, and gives its products their new cost and exit taxes. It runs in the transaction
/// that has just saved the purchase under that code, with the products and their slaughter parts locked.
void DaEntradaNaCompra(Banco& banco, const Recebimento& compra, int codigo, const QDateTime& momento);

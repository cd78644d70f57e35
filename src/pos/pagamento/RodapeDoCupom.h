#pragma once

#include "till_state/Caixa.h"

/// Composes the fiscal coupon's footer, in `caixa.venda.rodapeCupom`, and answers the NFC-e's additional text.
QString MontaRodapeDoCupom(Caixa& caixa);

/// What the customer signs for a sale on account; empty for any other, or when the shop has no text for it.
QString DeclaracaoDeDebito(Caixa& caixa);

/// Adds the sale's total, its species and its change to the till's item list.
void ListaTotaisDaVenda(Caixa& caixa);

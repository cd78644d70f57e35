#pragma once

#include "nfe/nota/ItemFaturado.h"

/// Spreads a discount, when negative, or a surcharge over the rows, whose taxes follow it. Zero clears every discount
/// and other expense.
void RateioDesconto(Banco& banco, ItensDaNota& itens, const PartesDaNota& partes, Currency valor);

#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// Shares an amount by the weights: each share is cut to cents, and the cents left go to the largest remainders, the
/// later one on a tie. Weights that add up to nothing warn and end the operation.
QList<Currency> RateiaEmCentavos(Currency valor, const QList<Currency>& pesos);

// Each asks first, then shares a declared total over the lines by their value, in place of what they had.

void RateiaDesconto(Recebimento& compra);
/// By quantity, when the receipt's freight is shared that way.
void RateiaFrete(Recebimento& compra);
void RateiaSeguro(Recebimento& compra);
void RateiaOutros(Recebimento& compra);

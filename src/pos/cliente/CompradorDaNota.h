#pragma once

#include "till_state/Caixa.h"

// The tax authority refuses an NFC-e above a certain amount that does not name its buyer, and by then the customer has
// paid.

/// Whether the sale's note would lack its buyer's CPF or CNPJ.
bool FaltaCompradorDaNota(Caixa& caixa);

/// Ends the operation, saying where the document is missing, when the note of a sale with that discount (negative) or
/// surcharge would lack it.
void ExigeCompradorDaNota(Caixa& caixa, Currency descAcres);

#pragma once

#include "till_state/Caixa.h"

// The tax authority refuses an NFC-e above a certain amount that does not name its buyer, and by then the customer has
// paid. Before the payment, the discount or surcharge that counts is `DescAcresInicial`.

/// Whether the note of the sale, with that discount (negative) or surcharge, would lack its buyer's CPF or CNPJ.
bool FaltaCompradorDaNota(Caixa& caixa, Currency descAcres);

/// Ends the operation then, saying where the document is missing.
void ExigeCompradorDaNota(Caixa& caixa, Currency descAcres);

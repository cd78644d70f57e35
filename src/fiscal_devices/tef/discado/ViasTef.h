#pragma once

#include "fiscal_devices/tef/discado/ArquivoTef.h"
#include "till_state/Caixa.h"

/// Prints a reply's receipt: tied to the coupon on the fiscal printer, or else on the receipt printer. False when the
/// cashier gave up on it, and so the transaction may not be confirmed; he is told what that leads to.
bool ProcessaRespostaTef(Caixa& caixa, const ArquivoTef& resposta, bool cupomResumido, const QString& seDesistir);

#pragma once

#include "pos/Pdv.h"

/// Saves the paid sale or receipt: its off-line rows as one group of writes, then its central transaction. On failure
/// nothing of it is left, the cashier is told, the amounts are cleared and the operation ends. Answers what he has to
/// know once the sale is closed; empty for nothing.
QString GravaFechamento(Pdv& pdv);

/// Copies the sale's cheques and instalments to the central database, so that they count against the customer's limit
/// at once. A failure is logged and leaves them for the export.
void TransfereContasReceber(Caixa& caixa, int venda);

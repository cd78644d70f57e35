#pragma once

#include "pos/Pdv.h"

/// With a species code ("DN", "TK", "CR", "CH", "CT" or "CC"), checks that the sale accepts it and takes an amount
/// in it, by its dialog or on the card client.
///
/// With none, closes the sale or the receipt if what was paid covers it: saves it, issues its fiscal document, settles
/// the card, prints what goes with it and returns to idle. When the save fails the cashier is told, the operation
/// ends, and the sale stays open with only its card approvals.
void FinalizaVendaPDV(Pdv& pdv, const QString& especie = {});

/// The quick cash sale: asks for the cash and, when it covers the total, closes the sale for a consumer without
/// registration.
void VendaRapidaEmDinheiro(Pdv& pdv);

/// For the start-up, after the login and the devices, and before the first return to idle or export: finishes the
/// closing that the program stopped in, if any, so that its rows, its fiscal document and its card payment agree.
/// Also before each new operation, for a closing that a full disk left unfinished.
void ConcluiFechamentoInterrompido(Pdv& pdv);

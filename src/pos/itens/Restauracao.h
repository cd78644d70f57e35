#pragma once

#include "pos/Pdv.h"

/// The question at start-up: a sale that the program stopped in is entered again, or given up by a supervisor. One
/// whose fiscal printer is not ready waits.
void OfereceRestauracao(Pdv& pdv);
/// The same for a sale that had to wait, before the next one begins. It goes on only once the sale is given up:
/// restored, it takes the place of what was being entered.
void OfereceRestauracaoAdiada(Pdv& pdv);

/// Enters the lines of an interrupted sale again under a new number, exactly as they stood. Only what the
/// fiscal printer refuses is asked about, and named when it stays out. The interrupted sale stays unfinished, and is
/// exported as cancelled.
void Restaura(Pdv& pdv, int venda);

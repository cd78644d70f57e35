#pragma once

#include "pos/Pdv.h"

/// The question at start-up: a sale that the program stopped in is entered again, or given up by a supervisor. Without
/// its fiscal printer it waits for the next start.
void OfereceRestauracao(Pdv& pdv);

/// Enters the lines of an interrupted sale again under a new number, exactly as they stood. Only what the
/// fiscal printer refuses is asked about, and named when it stays out. The interrupted sale stays unfinished, and is
/// exported as cancelled.
void Restaura(Pdv& pdv, int venda);

#pragma once

#include "pos/Pdv.h"

/// The question at start-up: a sale that the program stopped in is entered again, or given up by a supervisor.
void OfereceRestauracao(Pdv& pdv);

/// Enters the lines of an interrupted sale again under a new number, exactly as they stood and asking nothing.
/// The interrupted sale stays unfinished, and is exported as cancelled.
void Restaura(Pdv& pdv, int venda);

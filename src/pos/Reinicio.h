#pragma once

#include "pos/Pdv.h"

/// The return to idle, which ends every operation of the till: settles what the fiscal printer and the card client
/// have pending, forgets the sale, exports when that is automatic, and says whether the till can sell.
void ReiniciaPDV(Pdv& pdv);

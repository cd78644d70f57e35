#pragma once

#include "till_state/Caixa.h"

/// Finds what the till holds as exported and the server lacks, as after it was restored from an older copy, and offers
/// to send it again: from then on it waits for the next export. It asks nothing when nothing is missing, nor off-line.
void OfereceReenvio(Caixa& caixa);

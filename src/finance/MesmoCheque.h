#pragma once

#include "finance/Cheque.h"

/// Whether both are one cheque, typed with or without the leading zeros of its agency and account. It is the comparison
/// by which the server finds a cheque that was already received.
bool MesmoCheque(Banco& base, const tCheque& um, const tCheque& outro);

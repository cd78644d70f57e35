#pragma once

#include "platform/Banco.h"

// The tables published in the support server's "util" folder. A download is checked whole before it replaces anything;
// a failure is reported and leaves the tables as they were.

/// The approximate tax burden by NCM, which receipts state.
void AtualizaTabelaIbpt(Banco& banco);

/// The rules by item type and by CFOP, together.
void AtualizaRegrasFiscais(Banco& banco);

/// Both, as the database upgrade offers them. A failure of one is shown and does not stop the other.
void AtualizaTabelasOnLine(Banco& banco);

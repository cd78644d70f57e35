#pragma once

#include "offline/BaseOffLine.h"

// The steps of start-up that need no screen. What keeps the program from starting is thrown.

/// Refreshes `config.ini` from the shared folder, and refuses one that does not name the store.
void CarregaConfiguracao();

/// Opens the central database, or tells the operator that the till will work off-line.
void AbreBancoCentral();

/// Makes the configured store the current one, from the off-line store when the server is away.
void CarregaLoja(BaseOffLine& dmECF);

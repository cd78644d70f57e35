#pragma once

#include "offline/BaseOffLine.h"

// The steps of start-up that need no screen. What keeps the program from starting is thrown.

/// Refreshes `config.ini` from the shared folder, and refuses one that does not name the store.
void CarregaConfiguracao();

/// Opens the central database. Answers why the till is to work off-line; empty when it is on-line.
[[nodiscard]] QString AbreBancoCentral();

/// Tells the operator so, how to come back, and when the machine's clock is behind the till's own operations.
void AvisaModoOffLine(BaseOffLine& dmECF, const QString& falha);

/// Makes the configured store the current one, from the off-line store when the server is away.
void CarregaLoja(BaseOffLine& dmECF);

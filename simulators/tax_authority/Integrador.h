#pragma once

#include "simulators/tax_authority/Sefaz.h"

/// Answers, in the folder's "saida/", each request file that lies in its "entrada/".
void AtendeIntegrador(Sefaz& sefaz, const QString& pasta);

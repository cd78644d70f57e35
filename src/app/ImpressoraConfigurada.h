#pragma once

#include "till_state/Caixa.h"

/// Gives the till the fiscal printer that `FABRICANTE` of `ecf_uso.ini` names; call it once the store is loaded. Only
/// "VIRTUAL" has a driver here, so with any other make the printer fails to start. `EcfSimulado(caixa)` tells the
/// screen which it got.
void InstalaImpressoraFiscal(Caixa& caixa);

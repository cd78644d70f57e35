#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

/// `Dav_Emitidos.txt`: the period's DAV documents and their items. Answers whether it was made and signed.
bool GeraArquivoDavEmitidos(Caixa& caixa, const PeriodoPaf& periodo);

/// The same documents as a management report of the fiscal printer.
void ImprimeDavEmitidosGerencial(Caixa& caixa, const PeriodoPaf& periodo);

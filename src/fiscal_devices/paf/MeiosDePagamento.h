#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

/// The management report of what came in, by day, species and kind of document.
bool ImprimeMeiosDePagamento(Caixa& caixa, const PeriodoPaf& periodo);

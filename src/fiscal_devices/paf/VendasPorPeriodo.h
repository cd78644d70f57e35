#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

enum class LeiauteDeVendas { Sintegra, Sped };

/// Has the fiscal books write the period's sales to the program folder, signs the file and tells the operator.
void GeraVendasPorPeriodo(const Caixa& caixa, const PeriodoPaf& periodo, LeiauteDeVendas leiaute);

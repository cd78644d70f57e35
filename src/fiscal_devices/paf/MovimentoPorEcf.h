#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "till_state/Caixa.h"

/// Writes and signs a printer's movement file, records R01 to R07, from the central database; the till's movement is
/// exported first when it is needed. False, and no file, when the period has no Z reduction. A failure leaves no file.
bool GeraMovimentoPorEcf(Caixa& caixa, int ecfcod, const QString& arquivo, const PeriodoPaf& periodo);

/// What the name of a movement file begins with: the fiscal model, the serial number and the period.
QString NomeDoMovimento(const Caixa& caixa, const QString& numeroDeSerie, const PeriodoPaf& periodo);

/// The serial numbers of the shop's printers, from the off-line package.
QStringList SeriesDeEcf();

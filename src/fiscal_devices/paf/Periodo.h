#pragma once

#include <QDate>

/// The days that a fiscal file or report covers, both included.
struct PeriodoPaf {
    QDate inicio;
    QDate fim;
};

/// Warns of a period that ends before it starts, and ends the operation.
void ExigePeriodoEmOrdem(const PeriodoPaf& periodo);

/// The same, and also of one that ends after today, with this warning.
void ExigePeriodoPassado(const PeriodoPaf& periodo,
                         const QString& aviso = "Período informado não pode ser superior a data atual.");

/// "01/12/2026 a 31/12/2026"
QString TextoDoPeriodo(const PeriodoPaf& periodo);

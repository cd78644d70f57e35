/*
 * Checks the limits of a period and puts them into words for reports.
 */
#include "fiscal_devices/paf/Periodo.h"

#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

void ExigePeriodoEmOrdem(const PeriodoPaf& periodo)
{
    if (periodo.inicio > periodo.fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
}

void ExigePeriodoPassado(const PeriodoPaf& periodo, const QString& aviso)
{
    ExigePeriodoEmOrdem(periodo);
    // Today itself is accepted; the order was checked first, so a reversed period gets its own
    // message.
    if (periodo.fim > Hoje())
        AbortaComMsg(aviso);
}

QString TextoDoPeriodo(const PeriodoPaf& periodo)
{
    return FormataData(periodo.inicio) + " a " + FormataData(periodo.fim);
}

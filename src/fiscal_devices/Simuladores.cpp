/*
 * Tells which devices are simulated from one settings key, a list split at semicolons, commas or
 * spaces and upper-cased, so SimuladorLigado matches only names given in capitals.
 */
#include "fiscal_devices/Simuladores.h"

#include "fiscal_devices/ecf/Ecf.h"
#include "platform/Arquivos.h"

#include <QRegularExpression>

namespace {

QStringList configurados()
{
    static const QRegularExpression separadores("[;, ]+");
    return LeGravaIniPDV("Simuladores").toUpper().split(separadores, Qt::SkipEmptyParts);
}

} // namespace

bool SimuladorLigado(const QString& dispositivo)
{
    return configurados().contains(dispositivo);
}

QStringList SimuladoresEmUso(const Caixa& caixa)
{
    return EcfSimulado(caixa) ? configurados() << "ECF" : configurados();
}

QString PastaDosSimuladores()
{
    return PastaSistema() + "simuladores/";
}

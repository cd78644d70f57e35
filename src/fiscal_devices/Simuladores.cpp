#include "fiscal_devices/Simuladores.h"

#include "offline/ConfiguracaoCaixa.h"
#include "platform/Arquivos.h"

#include <QRegularExpression>

QStringList SimuladoresEmUso()
{
    static const QRegularExpression separadores("[;, ]+");
    return LeGravaIniPDV("Simuladores").toUpper().split(separadores, Qt::SkipEmptyParts);
}

bool SimuladorLigado(const QString& dispositivo)
{
    return SimuladoresEmUso().contains(dispositivo);
}

QString PastaDosSimuladores()
{
    return PastaSistema() + "simuladores/";
}

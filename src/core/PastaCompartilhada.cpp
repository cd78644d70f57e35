#include "core/PastaCompartilhada.h"

#include "core/Configuracao.h"

#include <QFileInfo>

QString PastaCompartilhadaPresente()
{
    const QString pasta = PegaPathOnLine();
    return !pasta.isEmpty() && QFileInfo::exists(pasta + "config.ini") ? pasta : QString();
}

#include "app/support/TesteComLojaDoRun.h"

QStringList TesteComLojaDoRun::abrindoALoja(const QStringList& comando) const
{
    const QDir construcao(QFileInfo(QCoreApplication::applicationDirPath()).path());
    return QStringList{"PDV_DATABASE=" + endereco.nome, "PRESET=" + construcao.dirName(),
                       construcao.filePath("../../scripts/demo-till"), QDir::cleanPath(pastaDoCaixa)}
    + comando;
}

#include "core/IniPDV.h"

#include "core/Configuracao.h"
#include "platform/Ini.h"

namespace {

QString arquivoDoCaixa()
{
    return PastaSistema() + "prn_conf.ini";
}

} // namespace

QString LeGravaIniPDV(const QString& chave)
{
    return LerGravarIni(arquivoDoCaixa(), "PDV", chave.trimmed());
}

void LeGravaIniPDV(const QString& chave, const QString& valor)
{
    LerGravarIni(arquivoDoCaixa(), "PDV", chave, valor);
}

bool IniPDVLigada(const QString& chave)
{
    return LeGravaIniPDV(chave).trimmed().toUpper() == "TRUE";
}

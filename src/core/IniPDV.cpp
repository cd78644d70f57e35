/*
 * These accessors share one section of one file in the system folder; the switch and number
 * readers interpret what the text reader returns, and a text that is no recognisable switch counts
 * as off.
 */
#include "core/IniPDV.h"

#include "core/Configuracao.h"
#include "platform/Ini.h"
#include "platform/NumeroDigitado.h"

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
    return InterruptorDigitado(LeGravaIniPDV(chave)).value_or(false);
}

int IniPDVInteira(const QString& chave)
{
    return InteiroNoTexto(LeGravaIniPDV(chave));
}

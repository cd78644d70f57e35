/*
 * Gives the NFC-e code its settings, from nfce.ini and the general configuration, in the form it
 * works with.
 */
#include "nfce/ConfiguracaoNFCe.h"

#include "core/Configuracao.h"

QString LeNfceIni(const QString& chave)
{
    return NfceIni().le(chave);
}

void GravaNfceIni(const QString& chave, const QString& valor)
{
    NfceIni().grava(chave, valor);
}

QString TpAmbConfigurado()
{
    const QString ambiente = LeNfceIni("Ambiente").trimmed();
    // Only the first letter counts, and it must be a capital: "Producao" gives 1, "producao" gives
    // empty text.
    return ambiente.startsWith(u'P') ? "1" : ambiente.startsWith(u'H') ? "2" : "";
}

QString EnderecoSefazSimulada()
{
    return LerConfig("NFCeSimulador").trimmed();
}

bool SefazSimulada()
{
    return !EnderecoSefazSimulada().isEmpty();
}

bool SerieForaDaNFCe(int serie)
{
    return tConfig::SeriesForaNFCe().contains(serie);
}

QString PastaNFCe()
{
    return PastaSistema() + "NFC-e/";
}

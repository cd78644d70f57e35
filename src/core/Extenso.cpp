/*
 * Writes an amount of money in Portuguese words, in capitals and ending in a full stop. The amount
 * is split into reais and centavos, and each of these into groups of three digits, which are
 * worded one by one and joined from the lowest up.
 */
#include "core/Extenso.h"

#include <QStringList>

namespace {

// Takes 0 to 999, and gives an empty text for 0. Exactly 100 is "CEM", while "CENTO" serves only
// in combinations: 115 is "CENTO E QUINZE".
QString ateNovecentos(int numero)
{
    static const QStringList unidades = {"",         "UM",     "DOIS",      "TRÊS",      "QUATRO",  "CINCO",   "SEIS",
                                         "SETE",     "OITO",   "NOVE",      "DEZ",       "ONZE",    "DOZE",    "TREZE",
                                         "QUATORZE", "QUINZE", "DEZESSEIS", "DEZESSETE", "DEZOITO", "DEZENOVE"};
    static const QStringList dezenas = {"",          "",         "VINTE",   "TRINTA",  "QUARENTA",
                                        "CINQUENTA", "SESSENTA", "SETENTA", "OITENTA", "NOVENTA"};
    static const QStringList centenas = {"",           "CENTO",      "DUZENTOS",   "TREZENTOS",  "QUATROCENTOS",
                                         "QUINHENTOS", "SEISCENTOS", "SETECENTOS", "OITOCENTOS", "NOVECENTOS"};
    if (numero == 100)
        return "CEM";
    const int resto = numero % 100;
    // Below 20 the remainder has a word of its own, so the tens list is blank at 1. Blanks are
    // removed before joining, or 300 would end in stray "E"s.
    QStringList palavras = {centenas[numero / 100], dezenas[resto / 10], unidades[resto < 20 ? resto : resto % 10]};
    palavras.removeAll(QString(""));
    return palavras.join(" E ");
}

QString grupoDeMilhar(int grupo, int ordem)
{
    static const QStringList singular = {"", " MIL", " MILHÃO", " BILHÃO", " TRILHÃO"};
    static const QStringList plural = {"", " MIL", " MILHÕES", " BILHÕES", " TRILHÕES"};
    // One thousand is plain "MIL", without "UM", unlike "UM MILHÃO".
    if (grupo == 1 && ordem == 1)
        return "MIL";
    // The scale lists end at ordem 4, so the number must stay below 10^15.
    return ateNovecentos(grupo) + (grupo == 1 ? singular : plural)[ordem];
}

QString inteiroPorExtenso(qint64 numero)
{
    QString texto;
    QString ligacao;
    for (int ordem = 0; numero > 0; ++ordem, numero /= 1000) {
        const int grupo = static_cast<int>(numero % 1000);
        if (grupo == 0)
            continue;
        // Must be taken before texto grows: it marks the lowest group that isn't zero, the only
        // one that "E" may precede.
        const bool ultimoFalado = texto.isEmpty();
        // ligacao was set by the group below and is still empty for the first one. So 1050 gives
        // "MIL E CINQUENTA", and 1234 "MIL DUZENTOS E TRINTA E QUATRO".
        texto = grupoDeMilhar(grupo, ordem) + ligacao + texto;
        // "E" comes only before a last group that is below a hundred or a round hundred.
        ligacao = ultimoFalado && (grupo < 100 || grupo % 100 == 0) ? " E " : " ";
    }
    return texto;
}

} // namespace

QString ValorPorExtenso(Currency valor)
{
    // The sign is dropped, so a negative amount reads like a positive one. Working in whole
    // centavos keeps the split exact.
    const qint64 total = valor.abs().paraInteiro(2);
    const qint64 reais = total / 100;
    const qint64 centavos = total % 100;
    QStringList partes;
    // Round millions take "DE": 2000000 is "DOIS MILHÕES DE REAIS", but 2500000 is "DOIS MILHÕES E
    // QUINHENTOS MIL REAIS".
    if (reais > 0)
        partes << inteiroPorExtenso(reais) + (reais == 1 ? " REAL" : reais % 1'000'000 == 0 ? " DE REAIS" : " REAIS");
    if (centavos > 0)
        partes << inteiroPorExtenso(centavos) + (centavos == 1 ? " CENTAVO" : " CENTAVOS");
    return (partes.isEmpty() ? "ZERO REAL" : partes.join(" E ")) + u'.';
}

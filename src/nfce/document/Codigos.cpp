/*
 * Checks the codes that a note carries and works out their check digits. State codes come from one
 * fixed table that is read in both directions, municipality codes are compared with a digit
 * computed from their first six, and product codes with their EAN digit. A malformed code is
 * answered with false rather than an exception.
 */
#include "nfce/document/Codigos.h"

#include "core/Documentos.h"
#include "nfce/document/Listas.h"
#include "platform/Texto.h"

#include <QMap>

namespace {

const QMap<QString, QString> estados{{"AC", "12"}, {"AL", "27"}, {"AP", "16"}, {"AM", "13"}, {"BA", "29"}, {"CE", "23"},
                                     {"DF", "53"}, {"ES", "32"}, {"GO", "52"}, {"MA", "21"}, {"MT", "51"}, {"MS", "50"},
                                     {"MG", "31"}, {"PA", "15"}, {"PB", "25"}, {"PR", "41"}, {"PE", "26"}, {"PI", "22"},
                                     {"RJ", "33"}, {"RN", "24"}, {"RS", "43"}, {"RO", "11"}, {"RR", "14"}, {"SC", "42"},
                                     {"SP", "35"}, {"SE", "28"}, {"TO", "17"}, {"AN", "91"}};

constexpr int codigoDaSuframa = 90;

} // namespace

QString CodigoUF(const QString& sigla)
{
    return estados.value(sigla);
}

bool CodigoUFValido(int codigo)
{
    // The table has no entry for 90, so that code is admitted apart from the search.
    return codigo == codigoDaSuframa || !estados.key(QString::number(codigo)).isEmpty();
}

int DigitoMunicipio(const QString& seisDigitos)
{
    // Weights alternate 1, 2 from the left, and a two-digit product counts as the sum of its
    // digits: 355030 gives 3+1+5+0+3+0 = 12, so the digit is 8. The last modulo turns a 10 into 0.
    int soma = 0;
    for (qsizetype i = 0; i < seisDigitos.size(); ++i) {
        const int produto = seisDigitos[i].digitValue() * (i % 2 + 1);
        soma += produto / 10 + produto % 10;
    }
    return (10 - soma % 10) % 10;
}

bool CodigoMunicipioValido(const QString& codigo)
{
    // Accepted although their seventh digit does not follow the calculation: 2201919 would need a
    // 1.
    static const QStringList semDigito{"2201919", "2201988", "2202251", "2611533", "3117836",
                                       "3152131", "4305871", "5203939", "5203962"};
    if (codigo.size() != 7 || !SoTemDigitos(codigo))
        return false;
    return semDigito.contains(codigo) || DigitoMunicipio(codigo.left(6)) == codigo[6].digitValue();
}

bool SomenteZeros(const QString& texto)
{
    // True for an empty text as well, since both counts are 0.
    return texto.count('0') == texto.size();
}

bool GTINValido(const QString& codigo)
{
    if (codigo.isEmpty())
        return true;
    // Zeros alone would satisfy the check digit, so they are refused apart.
    if (!QList<qsizetype>{8, 12, 13, 14, 18}.contains(codigo.size()) || !SoTemDigitos(codigo) || SomenteZeros(codigo))
        return false;
    return digitoVerificadorEan(codigo.chopped(1)) == codigo.back().digitValue();
}

bool SituacaoPisCofinsTemValor(const QString& situacao)
{
    return EstaEntre(situacao, "01 02 03 49 50 51 52 53 54 55 56 60 61 62 63 64 65 66 67 70 71 72 73 74 75 98 99");
}

/*
 * Translates the version and environment enums to the texts used in XML and messages, and maps a
 * schema to its manual. The lists are indexed by enum value, so their order must follow the enums
 * in the header.
 */
#include "nfce/document/Versoes.h"

#include "nfce/document/Excecoes.h"

#include <QStringList>

namespace {

// Read both ways: `vm50b` is 2 and gives "5.0b", and the position of "5.0b" is cast back to
// `vm50b`.
const QStringList manuais{"5.0", "5.0a", "5.0b", "6.0"};

} // namespace

QString VersaoEsquemaParaTexto(TVersaoEsquema versao)
{
    static const QStringList nomes{"pl_006n", "pl_006p", "pl_006q",  "pl_006r", "pl_007a", "pl_008a",
                                   "pl_008b", "pl_008c", "pl_008d",  "pl_008e", "pl_008f", "pl_008g",
                                   "pl_008h", "pl_008i", "pl_008i1", "pl_009"};
    // A value outside the list gives its number, such as "16", so an error message can still show
    // it.
    return nomes.value(versao, QString::number(versao));
}

QString VersaoManualParaTexto(TVersaoManual versao)
{
    return manuais.value(versao);
}

TVersaoManual TextoParaVersaoManual(const QString& texto)
{
    const qsizetype posicao = manuais.indexOf(texto);
    if (posicao < 0) {
        throw EDfeNFCeVersaoManualException(
            QString("Versão do Manual informada: %1 não é suportada. \rUtilize: 5.0, 5.0a, 5.0b ou 6.0").arg(texto));
    }
    return TVersaoManual(posicao);
}

QString VersaoLayoutDoManual(TVersaoManual versao)
{
    // Both `vm50a` and `vm50b` give "3.10".
    return versao == vm50 ? "3.00" : versao == vm60 ? "4.00" : "3.10";
}

TVersaoManual VersaoManualDoEsquema(TVersaoEsquema versao)
{
    if (versao >= pl_008b && versao <= pl_008f) {
        throw EDfeNFCeVersaoManualException(
            "A Versão de Esquema não está referenciada a nenhuma versão de Manual de Integração.");
    }
    // With the range above refused, `vm50b` is left for pl_008a and for pl_008g to pl_008i1.
    return versao <= pl_007a ? vm50 : versao < pl_009 ? vm50b : vm60;
}

QString AmbienteParaTpAmb(TAmbienteKind ambiente)
{
    return ambiente == akProducao ? "1" : "2";
}

/*
 * Runs the rules of the schema's manual version against the data set, passing over the excluded
 * ones, and turns the first rejection into an exception.
 */
#include "nfce/document/regras/TDfeControllerRulesNFCe.h"

#include "nfce/document/Excecoes.h"
#include "nfce/document/regras/Regra.h"

#include <QRegularExpression>

void TDfeControllerRulesNFCe::Validar() const
{
    const TVersaoManual manual = VersaoManualDoEsquema(VersaoEsquema);
    if (!DataSet)
        throw EDfeNFCeRuleException("DataSet não configurado para validação da NFCe.");

    const NotaEmExame nota(*DataSet, manual);
    for (const TDfeNFCeRule& regra : CarregaRegras(manual)) {
        if (!RegraExcluida(regra.Name) && regra.rejeita(nota)) {
            throw EDfeNFCeRuleException(
                QString("[%1]: %2 - %3.\r\nVerifique o Campo: %4")
                    .arg(regra.Name, QString::number(regra.Codigo), regra.Mensagem, regra.FieldName));
        }
    }
}

bool TDfeControllerRulesNFCe::RegraExcluida(const QString& id) const
{
    const QString somente = "only:";
    const QString excecoes = ExcecoesDeRegras.trimmed();
    // All the text after the prefix is taken as one complete id, so a list or a mere beginning
    // there matches no rule and skips them all.
    if (excecoes.startsWith(somente, Qt::CaseInsensitive) && excecoes.size() > somente.size())
        return excecoes.mid(somente.size()).trimmed() != id;

    static const QRegularExpression separador("[^0-9A-Za-z._-]");
    // Here beginnings count: "GW16" also skips GW16b and GW16_30.
    return std::ranges::any_of(excecoes.split(separador, Qt::SkipEmptyParts),
                               [&](const QString& prefixo) { return id.startsWith(prefixo); });
}

/*
 * Prepares tax fields: a rate shown but never typed, combos filled from the fiscal lists, and a
 * check of the typed code that warns, opens the legend if one is registered, and then empties the
 * field.
 */
#include "core/forms/CamposFiscais.h"

#include "core/Telas.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/forms/Estilo.h"

TVisorAliquota::TVisorAliquota()
    : TEditNum({.percentual = true})
{
    setReadOnly(true);
    setFocusPolicy(Qt::NoFocus);
    DefinePapel(this, "taxa");
}

void fisco_CarregaComboTributo(QComboBox* caixa)
{
    caixa->clear();
    caixa->addItems(fisco_DescricoesTributo());
}

void CarregaMotivoDesoneracao(QComboBox* caixa, const QString& codigo)
{
    caixa->clear();
    caixa->addItems(fisco_MotivosDesoneracao(codigo));
    // Qt selects the first item added to an empty combo, and that would pass for a reason the
    // operator had chosen.
    caixa->setCurrentIndex(-1);
}

bool fisco_ValidaCodTributario(QLineEdit* campo, int regime, const QString& explicacao)
{
    const QString codigo = campo->text().trimmed();
    if (codigo.isEmpty() || fisco_CodTributarioValido(codigo, regime))
        return true;
    MsgAtencao(("Código tributário informado é inválido.\n" + explicacao).trimmed());
    if (TelaRegistrada<TelaLegendaCst>())
        AbreTela(TelaLegendaCst{});
    campo->clear();
    campo->setFocus();
    return false;
}

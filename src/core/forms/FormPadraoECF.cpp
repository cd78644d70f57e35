/*
 * Links the till's dialogs to the program through one shared set of hooks: `DefineGanchosDoCaixa`
 * replaces the set, and a dialog consults it when built, on F1 and on confirming.
 */
#include "core/forms/FormPadraoECF.h"

namespace {

GanchosDoCaixa caixa;

} // namespace

void DefineGanchosDoCaixa(GanchosDoCaixa ganchos)
{
    caixa = std::move(ganchos);
}

TFormPadraoECF::TFormPadraoECF(const QString& titulo, const QString& subtitulo)
    : TFormPadrao(titulo, subtitulo)
{
    DefinePapel(this, "caixa");
    pnlTitulo->layout()->addWidget(lblMenuFiscal);
    // Decided once, here: a hook defined later does not bring the caption, or its key, to a dialog
    // already built.
    lblMenuFiscal->setVisible(caixa.abreMenuFiscal != nullptr);
}

bool TFormPadraoECF::FormKeyDown(QKeyCombination tecla)
{
    if (tecla != Qt::Key_F1 || !lblMenuFiscal->isVisible() || !caixa.abreMenuFiscal)
        return TFormPadrao::FormKeyDown(tecla);
    caixa.abreMenuFiscal();
    return true;
}

void TFormPadraoECF::confirma()
{
    if (m_exigeCaixaAberto && caixa.caixaAberto && !caixa.caixaAberto())
        AbortaComMsg("Não é possível processar a solicitação.\nCaixa não se encontra aberto.");
    btnF7Click();
}

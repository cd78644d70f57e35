/*
 * Splits the quantity of a line among the rows of a grid, or just picks one row when the line is
 * not to be split. A derived form supplies the grid through montaCom(). Choosing a row or typing a
 * digit opens the quantity panel, and confirmaQuant() posts the value, closes the panel and either
 * finishes or moves on. While the panel is open the grid and the footer are disabled, so one
 * quantity is dealt with at a time.
 */
#include "stock/forms/FormReparteQuantidade.h"

#include "platform/Formatos.h"
#include "stock/forms/QuantidadeDoItem.h"

TFormReparticao::TFormReparticao(const QString& titulo, const LinhaARepartir& linha)
    : TFormLancamento(titulo, false)
    , m_linha(linha)
{
    SetNoTransaction();
    SetFecharAoFinalizar();
    btnF3->hide();
    edtNome->setText(QString::number(linha.codigo) + "." + linha.nome);
    edtUn->setText(linha.un);
    edtQtProd->setText(fCurrStr(3, linha.quant));
    // A fraction of a whole unit could otherwise never be given in full.
    edtQuant->SetDecimais(3);
    // A quantity equal to its own truncation is whole: 5 passes and follows the product's rule,
    // while 2.5 keeps the three decimals.
    if (linha.quant == TruncToCurr(0, linha.quant))
        AjustaAoProduto(edtQuant, linha.codigo);
}

void TFormReparticao::montaCom(GradeBase* grade)
{
    m_grade = grade;
    monta({
        EmLinha({{"Descrição:", edtNome},
                 {"Unidade:", edtUn, 6},
                 {"Qt. Movimentar:", edtQtProd, 11},
                 {"A Definir:", edtADefinir, 10}}),
        grade,
        pnlQuant,
    });
    edtADefinir->setVisible(m_linha.reparte);
    pnlQuant->hide();
    SetTamanho(800, 520);

    aoEscolher(grade, [this] {
        if (!m_linha.reparte)
            return escolheLinha();
        // The proposal may be fractional even when the line is whole, and fewer decimals could not
        // hold it.
        if (proposta() != TruncToCurr(0, proposta()))
            edtQuant->SetDecimais(3);
        edtQuant->SetValor(proposta());
        ativaGetQuant(true);
    });
    aoTeclar(edtQuant, Qt::Key_Return, [this] { confirmaQuant(); });
}

void TFormReparticao::atualizaADefinir()
{
    edtADefinir->setText(edtQuant->Decimais() == 0 ? fCurrStr(3, resta()) : CurrToStr2(resta(), 3));
    DefineEstado(edtADefinir, "sinal", resta() < 0 ? "negativo" : resta() > 0 ? "positivo" : "");
    if (m_linha.contagem)
        Status(resta() == 0 ? "A soma confere. Tecle F7 quando cada linha também conferir." : "");
}

void TFormReparticao::FormShow()
{
    // A count that already agrees has no remainder to go to, so it starts at the first row.
    if (m_linha.contagem && resta() == 0)
        m_grade->Primeiro();
    else if (m_linha.reparte)
        vaiParaOResto();
}

bool TFormReparticao::FormKeyDown(QKeyCombination tecla)
{
    const bool digito = tecla.key() >= Qt::Key_0 && tecla.key() <= Qt::Key_9 && !tecla.keyboardModifiers();
    if (!digito || !m_linha.reparte || focusWidget() != m_grade || m_grade->Vazia())
        return TFormLancamento::FormKeyDown(tecla);
    ativaGetQuant(true);
    // The digit replaces what the field held, so typing 7 on the grid starts a quantity of 7.
    edtQuant->selectAll();
    edtQuant->insert(QChar(tecla.key()));
    return true;
}

bool TFormReparticao::FormCloseQuery()
{
    // With the panel open, closing only dismisses the panel. Otherwise the form closes at once if
    // nothing was typed, for a count, or nothing posted, for the rest; beyond that the base class
    // decides.
    if (!editandoQuant())
        return (m_linha.contagem ? !m_digitada : qtLancado() == 0) || TFormLancamento::FormCloseQuery();
    ativaGetQuant(false);
    return false;
}

void TFormReparticao::ativaGetQuant(bool ativa)
{
    // The order matters both ways. The field takes the focus before the grid is disabled, and the
    // grid is enabled before it takes the focus back, since a disabled widget cannot receive it.
    if (ativa) {
        pnlQuant->show();
        Foca(edtQuant);
    }
    AcessarEnabled({m_grade, pnlRodape}, !ativa);
    if (!ativa) {
        m_grade->setFocus();
        pnlQuant->hide();
    }
}

void TFormReparticao::confirmaQuant()
{
    // Read before anything else touches the field, as it decides below where the operator goes
    // next.
    const bool digitada = edtQuant->isModified();
    m_digitada |= digitada;
    lanca(edtQuant->Valor());
    ativaGetQuant(false);
    // A zero remainder finishes the form, except in a count where something was typed, which waits
    // for F7. Short of that, accepting the proposal unchanged moves on to the remainder, and a
    // typed quantity leaves the cursor on its row.
    if (resta() == 0 && !(m_linha.contagem && m_digitada))
        btnF7Click();
    else if (!digitada)
        vaiParaOResto();
}

/*
 * Keeps a running total and one pending operator, which is applied only when the next operator or
 * Enter arrives. FormKeyDown turns keys into calls of opera, which does the sum and shows it.
 * There is no precedence: 2 + 3 * 4 gives 20.
 */
#include "core/forms/FormCalculadora.h"

#include "platform/Formatos.h"

TFormCalculadora::TFormCalculadora()
    : TFormPadrao("Calculadora", "Use + − * / e Enter para o resultado.")
{
    lblConta->setAlignment(Qt::AlignRight);
    DefinePapel(lblConta, "dica");
    DefinePapel(edtValor, "total");
    edtValor->SetLargura(18);
    monta({lblConta, edtValor});
    botao("btnF3", "Limpar", [this] { zera(); });
    botaoFechar();
}

bool TFormCalculadora::FormKeyDown(QKeyCombination tecla)
{
    static const QList<Qt::Key> operadores = {Qt::Key_Plus, Qt::Key_Minus, Qt::Key_Asterisk, Qt::Key_Slash,
                                              Qt::Key_Equal};
    // Only the key is compared, so Shift held to reach + or * doesn't matter. These key values
    // equal their character codes.
    if (operadores.contains(tecla.key()))
        opera(QChar(tecla.key()));
    else if (tecla == Qt::Key_Return && focusWidget() == edtValor)
        opera(u'=');
    else if (tecla != Qt::Key_F12)
        return TFormPadrao::FormKeyDown(tecla);
    return true;
}

void TFormCalculadora::opera(QChar proxima)
{
    // A second operator in a row only replaces the first.
    if (edtValor->isModified() || m_operacao == u'=') {
        const Currency valor = edtValor->Valor();
        if (m_operacao == u'+')
            m_acumulado += valor;
        else if (m_operacao == u'-')
            m_acumulado -= valor;
        else if (m_operacao == u'*')
            m_acumulado = m_acumulado * valor;
        else if (m_operacao == u'/')
            m_acumulado = m_acumulado / valor;
        else
            m_acumulado = valor;
    }
    m_operacao = proxima;
    lblConta->setText(proxima == u'=' ? QString() : CurrToStr(m_acumulado) + u' ' + proxima);
    edtValor->SetValor(m_acumulado);
}

void TFormCalculadora::zera()
{
    // With '=' pending, opera takes the zero as the new total instead of adding it or dividing by
    // it, and blanks the line above.
    m_operacao = u'=';
    edtValor->SetValor(0);
    opera(u'=');
}

#include "fiscal_devices/forms/FormTefScopeInteracao.h"

#include <QTimer>

TFormTefScopeInteracao::TFormTefScopeInteracao()
    : TFormPadrao("TEF")
{
    DefinePapel(this, "caixa");
    monta({Quadro("Operador", {memoOperador}), Quadro("Cliente", {memoCliente}), memoMensagem, {"Coleta:", edtColeta}});
    setMinimumWidth(560);
    // Beside the PIN pad it is not waited for, but the sale behind it must stay out of reach.
    setModal(true);
    memoMensagem->setReadOnly(true);
}

RespostaScope TFormTefScopeInteracao::execFormAux(const TelaScope& tela)
{
    apresenta(tela);
    TravaTeclado(false);
    if (tela.exibicao & TelaScope::aoLadoDoPinPad)
        show();
    else
        exibe();
    return std::exchange(m_resposta, {});
}

RespostaScope TFormTefScopeInteracao::espera(std::chrono::milliseconds tempo)
{
    if (isVisible()) {
        // Unlike `Aguarda`, this lets the keys through.
        QEventLoop laco;
        QTimer::singleShot(tempo, &laco, &QEventLoop::quit);
        connect(this, &QDialog::finished, &laco, &QEventLoop::quit);
        laco.exec();
    } else if (!m_resposta.botao) {
        Aguarda(tempo);
    }
    return std::exchange(m_resposta, {});
}

bool TFormTefScopeInteracao::FormCloseQuery()
{
    m_resposta = {AcaoScope::Cancelar};
    return true;
}

void TFormTefScopeInteracao::apresenta(const TelaScope& tela)
{
    const bool comDados = tela.exibicao & TelaScope::comDados;
    memoOperador->setText(tela.operador1 + '\n' + tela.operador2);
    memoCliente->setText(tela.cliente1 + '\n' + tela.cliente2);
    memoMensagem->setPlainText(tela.texto);
    memoMensagem->setVisible(comDados);
    edtColeta->clear();
    edtColeta->setEnabled(!tela.texto.isEmpty());
    edtColeta->setEchoMode(tela.exibicao & TelaScope::senha ? QLineEdit::Password : QLineEdit::Normal);
    RotuloDe(edtColeta)->setText(tela.texto.isEmpty() ? "Desabilitado" : comDados ? "Coleta:" : tela.texto);
    btnProximo->setEnabled(edtColeta->isEnabled());
    btnCancelar->setVisible(tela.exibicao & TelaScope::comCancelar);
    btnEsc->setVisible(btnCancelar->isHidden());
    Foca(edtColeta);
}

void TFormTefScopeInteracao::responde(AcaoScope botao)
{
    m_resposta = {botao, edtColeta->text()};
    edtColeta->clear();
    conclui();
}

// A cashier who lives inside the real till, knows only what its windows show, and acts only through its keys. She
// finishes whatever sale the till restores, serves one customer, and switches the till off. The customer buys
// `PDV_TESTE_QUANTIDADE` units of product 1 and one of product 4, and pays 5.00 in cash and the rest by card. With
// no customer to come, the fault strikes in the start-up and in what it restores.

#include "Automato.h"
#include "Pane.h"

namespace {

/// After that many she gives up on a till that will not close the sale.
constexpr int maximoDeAvisos = 25;

class CaixaAutomatico : public Automato {
    void atende(const QString& janela) override
    {
        if (janela == "TFormPrin") {
            vende();
        } else if (janela == "TFormLoginPaf") {
            digita("2\n1234\n");
        } else if (janela == "TFormPlanoVenda") {
            tecla(Qt::Key_F7);
        } else if (janela == "TFormFormaPagto") {
            digita(textoDe("getDN") == "0,00" ? "1" : "5");
        } else if (janela == "TFormPagtoDN") {
            digita("5");
            tecla(Qt::Key_F7);
        } else if (janela == "TFormTefFormaPagto") {
            digita("1");
            tecla(Qt::Key_F7);
        } else if (janela == "TFormEcf_PressioneOK") {
            relata("encerrada");
            digita("\n");
        } else {
            responde(janela);
        }
    }

    void vende()
    {
        const QString total = textoDe("edtTot1");
        const bool semItens = total.isEmpty() || total == "0,00";
        if (semItens && m_quantidade == 0 && !liberaEspaco())
            desliga("fim");
        if (semItens) {
            ArmaPane();
            relata("cliente");
            digita(QString::number(std::exchange(m_quantidade, 0)) + "*1\n");
        } else if (m_faltaOSegundoItem) {
            digita("4\n");
        } else {
            relata("pagando " + total);
            tecla(Qt::Key_F7);
        }
        m_faltaOSegundoItem = semItens;
    }

    void responde(const QString& janela)
    {
        const QString texto = textoDe("lblMensagem");
        relata(janela + ": " + texto);
        const bool pergunta = !textoDe("btnSim").isEmpty();
        if (!pergunta)
            Conserta(Pane::DiscoCheioAteOAviso);
        if (++m_avisos > maximoDeAvisos && !liberaEspaco())
            desliga("desistiu");
        if (pergunta)
            digita(texto.contains("tentar novamente") ? "n" : "s");
        else
            tecla(janela == "TFormMensagem" ? Qt::Key_Return : Qt::Key_Escape);
    }

    /// One more customer then comes, with a total that no other has.
    bool liberaEspaco()
    {
        if (!Conserta(Pane::DiscoCheioAteOProximo))
            return false;
        m_avisos = 0;
        m_quantidade = 100 + qEnvironmentVariableIntValue("PDV_TESTE_QUANTIDADE");
        return true;
    }

    int m_quantidade = qEnvironmentVariableIntValue("PDV_TESTE_QUANTIDADE");
    bool m_faltaOSegundoItem = false;
    int m_avisos = 0;
};

void chega()
{
    if (!qEnvironmentVariableIsSet("PDV_TESTE_QUANTIDADE"))
        return;
    if (qEnvironmentVariableIntValue("PDV_TESTE_QUANTIDADE") == 0)
        ArmaPane();
    // The application is still being constructed.
    QMetaObject::invokeMethod(
        qApp, [] { new CaixaAutomatico; }, Qt::QueuedConnection);
}

} // namespace

Q_COREAPP_STARTUP_FUNCTION(chega)

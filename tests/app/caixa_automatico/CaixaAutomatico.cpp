// A cashier who lives inside the real till, knows only what its windows show, and acts only through its keys. She
// finishes whatever sale the till restores, serves one customer, and switches the till off. The customer buys
// `PDV_TESTE_QUANTIDADE` units of product 1 and one of product 4, and pays 5.00 in cash and the rest by card. With
// no customer to come, the fault strikes in the start-up and in what it restores.

#include "Pane.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWidget>
#include <QWindow>

namespace {

/// After that many she gives up on a till that will not close the sale.
constexpr int maximoDeAvisos = 25;

QWidget* janelaDaFrente()
{
    if (QWidget* dialogo = QApplication::activeModalWidget())
        return dialogo;
    for (QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->objectName() == "TFormPrin" && janela->isVisible())
            return janela;
    }
    return nullptr;
}

QString textoDe(const QString& nome)
{
    const QWidget* controle = janelaDaFrente()->findChild<QWidget*>(nome);
    return controle ? controle->property("text").toString() + controle->property("plainText").toString() : QString();
}

void tecla(int codigo, const QString& texto = {}, quint32 marca = 0)
{
    QApplication::postEvent(janelaDaFrente()->windowHandle(),
                            new QKeyEvent(QEvent::KeyPress, codigo, Qt::NoModifier, marca, 0, 0, texto));
}

void digita(const QString& texto)
{
    for (const QChar letra : texto)
        letra == u'\n' ? tecla(Qt::Key_Return) : tecla(letra.toUpper().unicode(), letra);
}

void relata(const QString& linha)
{
    Relata(linha.simplified().toUtf8().constData());
}

[[noreturn]] void desliga(const char* motivo)
{
    Relata(motivo);
    _Exit(EXIT_SUCCESS);
}

/// The till pauses for seconds while a slip is torn off.
void encurtaPausas()
{
    const QAbstractEventDispatcher* despachante = QAbstractEventDispatcher::instance();
    for (QObject* pausa : despachante->children()) {
        for (const auto& prazo : despachante->registeredTimers(pausa)) {
            if (prazo.interval >= 1000)
                QApplication::postEvent(pausa, new QTimerEvent(prazo.timerId));
        }
    }
}

class CaixaAutomatico : public QObject {
public:
    CaixaAutomatico()
        : QObject(qApp)
    {
        qApp->installEventFilter(this);
        startTimer(5);
    }

private:
    /// A busy till holds keys back, so a tap on Shift that reaches a control tells her that it is her turn.
    void timerEvent(QTimerEvent*) override
    {
        encurtaPausas();
        if (QWidget* janela = janelaDaFrente()) {
            if (!janela->isActiveWindow())
                janela->activateWindow();
            tecla(Qt::Key_Shift, {}, ++m_toques);
        }
    }

    bool eventFilter(QObject* alvo, QEvent* evento) override
    {
        const auto* toque = evento->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(evento) : nullptr;
        if (!toque || toque->key() != Qt::Key_Shift || !alvo->isWidgetType())
            return false;
        const QWidget* janela = static_cast<QWidget*>(alvo)->window();
        if (toque->nativeScanCode() > m_toquesRespondidos && janela == janelaDaFrente()) {
            m_toquesRespondidos = m_toques;
            atende(janela->objectName());
        }
        return true;
    }

    void atende(const QString& janela)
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
    quint32 m_toques = 0;
    quint32 m_toquesRespondidos = 0;
};

void chega()
{
    if (qEnvironmentVariableIntValue("PDV_TESTE_QUANTIDADE") == 0)
        ArmaPane();
    // The application is still being constructed.
    QMetaObject::invokeMethod(
        qApp, [] { new CaixaAutomatico; }, Qt::QueuedConnection);
}

} // namespace

Q_COREAPP_STARTUP_FUNCTION(chega)

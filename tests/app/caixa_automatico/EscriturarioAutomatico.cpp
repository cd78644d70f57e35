// A clerk who does one job in the real program's back office, and switches it off. Each line of `PDV_TESTE_ROTEIRO`
// is a window's name and what she does there, one step a turn, all separated by spaces:
//
//   !name    chooses that menu entry         <F7>    presses that key
//   @name    goes to that control            12;3;   types, with ";" for Enter
//   *        from here on the fault may strike
//
// She leaves a window in which she has nothing more to do. When she is told that the database is gone it comes back,
// and she repeats the steps after the "*" in the window that she is in.

#include "Automato.h"
#include "Pane.h"

#include <QAction>
#include <QRegularExpression>

namespace {

constexpr int maximoDeVezes = 200;

class EscriturarioAutomatico : public Automato {
public:
    EscriturarioAutomatico()
    {
        for (const QString& linha : qEnvironmentVariable("PDV_TESTE_ROTEIRO").split(u'\n'))
            m_passos[linha.section(u' ', 0, 0)] = linha.split(u' ').mid(1);
    }

private:
    /// She needs nothing painted, and painting is most of a run's time.
    bool eventFilter(QObject* alvo, QEvent* evento) override
    {
        return evento->type() == QEvent::Paint || Automato::eventFilter(alvo, evento);
    }

    void atende(const QString& janela) override
    {
        if (++m_vezes > maximoDeVezes)
            desliga("desistiu");
        if (janela == "TFormLoginPaf") {
            digita("1\n1234\n");
        } else if (janela == "TFormMensagem") {
            responde();
        } else if (!m_passos[janela].isEmpty()) {
            relata(janela + ' ' + m_passos[janela].first());
            faz(m_passos[janela].takeFirst());
        } else if (janela == "TFormPrin" || janela == m_janelaDoTrabalho) {
            desliga("fim");
        } else {
            relata("leaves " + janela);
            tecla(Qt::Key_Escape);
        }
    }

    void faz(const QString& passo)
    {
        const QString nome = passo.mid(1);
        if (passo == "*") {
            m_janelaDoTrabalho = janelaDaFrente()->objectName();
            m_passosDoTrabalho = m_passos;
            ArmaPane();
        } else if (passo.startsWith(u'!')) {
            QMetaObject::invokeMethod(janelaDaFrente()->findChild<QAction*>(nome), "trigger", Qt::QueuedConnection);
        } else if (passo.startsWith(u'@')) {
            QWidget* controle = janelaDaFrente()->findChild<QWidget*>(nome);
            controle->setFocus(Qt::TabFocusReason);
        } else if (passo.startsWith(u'<')) {
            tecla(QKeySequence(nome.chopped(1))[0]);
        } else {
            digita(QString(passo).replace(u';', u'\n'));
        }
    }

    void responde()
    {
        static const QRegularExpression dispensaveis("[Ii]mpri|[Ii]mpress|DANFE");
        const QString texto = textoDe("lblMensagem");
        relata("reads " + texto);
        const bool dispensa = texto.contains("Lançar faturas") ? !m_passos.contains("TFormCompraRecebtoPagar")
                                                               : texto.contains(dispensaveis);
        if (!textoDe("btnSim").isEmpty())
            return digita(dispensa ? "n" : "s");
        if (Conserta(Pane::SemServidor))
            m_passos = m_passosDoTrabalho;
        tecla(Qt::Key_Return);
    }

    QMap<QString, QStringList> m_passos;
    QMap<QString, QStringList> m_passosDoTrabalho;
    QString m_janelaDoTrabalho;
    int m_vezes = 0;
};

void chega()
{
    // The application is still being constructed.
    if (qEnvironmentVariableIsSet("PDV_TESTE_ROTEIRO")) {
        QMetaObject::invokeMethod(
            qApp, [] { new EscriturarioAutomatico; }, Qt::QueuedConnection);
    }
}

} // namespace

Q_COREAPP_STARTUP_FUNCTION(chega)

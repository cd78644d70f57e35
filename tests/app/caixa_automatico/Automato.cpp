/*
 * Plays the user from inside the program's own event loop. A timer keeps posting numbered Shift
 * taps to the front window, and when one reaches a control the loop is evidently taking keys, so
 * the filter calls atende once. The answer is posted as keys too, and so queues behind the taps
 * already sent.
 */
#include "Automato.h"

#include "Pane.h"

#include <QAbstractEventDispatcher>
#include <QKeyEvent>
#include <QWindow>

namespace {

/// The till pauses for seconds while a slip is torn off.
void encurtaPausas()
{
    const QAbstractEventDispatcher* despachante = QAbstractEventDispatcher::instance();
    for (QObject* pausa : despachante->children()) {
        for (const auto& prazo : despachante->registeredTimers(pausa)) {
            // The timer itself stays registered, so it is fired early again on each tick until its
            // owner stops it.
            if (prazo.interval >= 1000)
                QApplication::postEvent(pausa, new QTimerEvent(prazo.timerId));
        }
    }
}

} // namespace

Automato::Automato()
    : QObject(qApp)
{
    qApp->installEventFilter(this);
    startTimer(5);
}

QWidget* Automato::janelaDaFrente()
{
    if (QWidget* dialogo = QApplication::activeModalWidget())
        return dialogo;
    for (QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->objectName() == "TFormPrin" && janela->isVisible())
            return janela;
    }
    return nullptr;
}

QString Automato::textoDe(const QString& nome)
{
    const QWidget* controle = janelaDaFrente()->findChild<QWidget*>(nome);
    return controle ? controle->property("text").toString() + controle->property("plainText").toString() : QString();
}

void Automato::tecla(QKeyCombination codigo, const QString& texto, quint32 marca)
{
    QApplication::postEvent(
        janelaDaFrente()->windowHandle(),
        new QKeyEvent(QEvent::KeyPress, codigo.key(), codigo.keyboardModifiers(), marca, 0, 0, texto));
}

void Automato::digita(const QString& texto)
{
    for (const QChar letra : texto)
        letra == u'\n' ? tecla(Qt::Key_Return) : tecla(Qt::Key(letra.toUpper().unicode()), letra);
}

void Automato::relata(const QString& linha)
{
    Relata(linha.simplified().toUtf8().constData());
}

void Automato::desliga(const char* motivo)
{
    Relata(motivo);
    // Skips destructors and exit handlers, and gives success even after giving up, so only the
    // line just reported tells the endings apart.
    _Exit(EXIT_SUCCESS);
}

/// A busy till holds keys back, so a tap on Shift that reaches a control tells her that it is her turn.
void Automato::timerEvent(QTimerEvent*)
{
    encurtaPausas();
    if (QWidget* janela = janelaDaFrente()) {
        if (!janela->isActiveWindow())
            janela->activateWindow();
        tecla(Qt::Key_Shift, {}, ++m_toques);
    }
}

bool Automato::eventFilter(QObject* alvo, QEvent* evento)
{
    const auto* toque = evento->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(evento) : nullptr;
    // A tap passes through the QWindow first, which is no widget and must let it go on.
    if (!toque || toque->key() != Qt::Key_Shift || !alvo->isWidgetType())
        return false;
    const QWidget* janela = static_cast<QWidget*>(alvo)->window();
    if (toque->nativeScanCode() > m_toquesRespondidos && janela == janelaDaFrente()) {
        // Discards taps queued ahead of the answer: if tap 5 is served when 7 are posted, 6 and 7
        // are ignored and 8 arrives after the answer's keys.
        m_toquesRespondidos = m_toques;
        atende(janela->objectName());
    }
    return true;
}

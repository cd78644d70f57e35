/*
 * Filters the keys of the whole application as they reach a window, and lets each one pass, keeps
 * it in `m_guardadas` or swallows it. Kept keys leave through `retoma`, which posts
 * `entregaProxima`; that delivers one key, or disposes of one whole scan, and posts itself again
 * while others remain. Waits, locks, message boxes and closing dialogs hold the delivery back, so
 * the end of each calls `retoma`. Meanwhile `m_emCurso` follows the digits typed, so that a scan
 * made in the wrong place can be undone at its Enter.
 */
#include "core/forms/Teclado.h"

#include "core/Operador.h"
#include "core/forms/FormMensagem.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>
#include <QWindow>

using namespace std::chrono_literals;

namespace {

Teclado* tecladoAtual = nullptr;

bool daQuantidade(const QKeyEvent& tecla)
{
    return tecla.key() == Qt::Key_Asterisk || tecla.key() == Qt::Key_Comma;
}

void defineModalidade(QDialog& dialogo, Qt::WindowModality modalidade)
{
    // Qt ignores a change of this property on a widget already visible, so the native window, once
    // it exists, is told as well.
    dialogo.setWindowModality(modalidade);
    if (dialogo.windowHandle())
        dialogo.windowHandle()->setModality(modalidade);
}

} // namespace

QWidget* JanelaDaVez()
{
    if (QWidget* lista = QApplication::activePopupWidget())
        return lista;
    if (QWidget* dialogo = QApplication::activeModalWidget())
        return dialogo;
    if (QWidget* ativa = QApplication::activeWindow(); ativa && ativa->isVisible())
        return ativa;
    // For a moment after a dialog closes no window is active.
    for (QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->isVisible() && !janela->windowFlags().testFlag(Qt::WindowDoesNotAcceptFocus))
            return janela;
    }
    return nullptr;
}

Teclado::Teclado()
{
    tecladoAtual = this;
    qApp->installEventFilter(this);
}

Teclado::~Teclado()
{
    tecladoAtual = nullptr;
}

Teclado* Teclado::atual()
{
    return tecladoAtual;
}

void Teclado::espera(std::chrono::milliseconds tempo)
{
    {
        // Puts back the level of an outer wait at the end, so waits can nest.
        const QScopedValueRollback esperando(m_nivelDaEspera, thread()->loopLevel());
        QApplication::processEvents();
        if (tempo.count() > 0) {
            QEventLoop laco;
            QTimer::singleShot(tempo, Qt::PreciseTimer, &laco, &QEventLoop::quit);
            // `processEvents` runs at the caller's loop level, but `exec` goes one deeper: called
            // at level 1, the wait holds keys at 1 and then at 2.
            ++m_nivelDaEspera;
            laco.exec();
        }
    }
    retoma();
}

bool Teclado::esperando() const
{
    // The initial -1 matches no loop level, so outside a wait this is false.
    return m_nivelDaEspera == thread()->loopLevel();
}

void Teclado::trava(bool travar)
{
    // Only going from locked to unlocked resumes the delivery; repeating either call does nothing.
    if (std::exchange(m_travado, travar) && !travar)
        retoma();
}

void Teclado::devolve(Teclas teclas)
{
    // The older queue goes behind the keys given: with C waiting, giving A and B leaves A, B, C.
    std::ranges::move(m_guardadas, std::back_inserter(teclas));
    m_guardadas = std::move(teclas);
    retoma();
}

void Teclado::semTeclasAntigas(const std::function<void()>& caixa)
{
    // Brings the keys already waiting into the queue, which is not delivered while `m_caixas` is
    // above zero.
    espera();
    {
        const QScopedValueRollback aberta(m_caixas, m_caixas + 1);
        caixa();
    }
    // What was typed at the box and never became a scan ends with it.
    m_leitura.clear();
    retoma();
}

bool Teclado::retemLeitura(const QKeyEvent& tecla)
{
    if (!EhEnter(tecla) && !EhDigito(tecla) && !daQuantidade(tecla))
        return false;
    // The box may have opened in the middle of the scan.
    std::vector<const QKeyEvent*> teclas = m_emCurso.digitos();
    // Joins the digits seen before the box, those in the queue and those typed at the box, so a
    // code split among them is still recognised as one.
    for (const Teclas* parte : {&m_guardadas, &m_leitura}) {
        for (const auto& anterior : *parte) {
            if (anterior->type() == QEvent::KeyPress)
                teclas.push_back(anterior.get());
        }
    }
    if (EhEnter(tecla) && !EncerraLeitura(teclas, tecla))
        return false;
    m_leitura.emplace_back(tecla.clone());
    // The Enter of a scan moves the box's digits and itself to the queue; digits alone stay in
    // `m_leitura`, still undecided.
    if (EhEnter(tecla))
        std::ranges::move(std::exchange(m_leitura, {}), std::back_inserter(m_guardadas));
    return true;
}

void Teclado::abre(QDialog& dialogo)
{
    // The dialog's own loop has not started yet and will be one level deeper than the current one.
    m_abertos.push_back({&dialogo, thread()->loopLevel() + 1});
    // Qt drops what comes to a blocked window, so the one behind is blocked only once the keyboard has moved.
    defineModalidade(dialogo, Qt::WindowModal);
    m_abrindo = &dialogo;
    // Context of both the connection and the timer below: whichever comes first schedules its
    // deletion, which cancels the other. As a child of the dialog it also goes if the dialog does.
    auto* abertura = new QObject(&dialogo);
    const auto bloqueia = [this, abertura, &dialogo] {
        abertura->deleteLater();
        if (m_abrindo == &dialogo)
            m_abrindo = nullptr;
        dialogo.windowHandle()->setModality(Qt::ApplicationModal);
        // This has Qt work out anew which windows are blocked.
        for (QWindow* janela : QGuiApplication::topLevelWindows())
            janela->setTransientParent(janela->transientParent());
    };
    connect(qApp, &QGuiApplication::focusWindowChanged, abertura, [&dialogo, bloqueia](const QWindow* comOTeclado) {
        if (comOTeclado && comOTeclado == dialogo.windowHandle())
            bloqueia();
    });
    // Covers a desktop that never reports the focus: the windows behind are blocked after 300 ms
    // anyway.
    QTimer::singleShot(300ms, abertura, bloqueia);
}

void Teclado::fecha(const QDialog& dialogo)
{
    for (Aberto& aberto : m_abertos)
        aberto.fechando |= aberto.dialogo == &dialogo;
}

void Teclado::fechou(const QDialog& dialogo)
{
    std::erase_if(m_abertos, [&](const Aberto& aberto) { return aberto.dialogo == &dialogo; });
    retoma();
}

bool Teclado::lendo()
{
    const auto segueOutra = [this] {
        const std::vector<const QKeyEvent*> digitos = m_emCurso.digitos();
        return !digitos.empty() && std::ranges::any_of(m_guardadas, [&](const auto& tecla) {
            return tecla->type() == QEvent::KeyPress && (EhDigito(*tecla) || EhEnter(*tecla))
                && VemDoLeitor(*digitos.back(), *tecla);
        });
    };
    // A following key may be queued already. Otherwise the wait holds the input, so the scanner's
    // next key lands in `m_guardadas`, where the second test finds it.
    if (!segueOutra())
        espera(60ms);
    return segueOutra();
}

bool Teclado::fechando() const
{
    return !m_abertos.empty() && m_abertos.back().fechando && thread()->loopLevel() <= m_abertos.back().nivel;
}

bool Teclado::eventFilter(QObject* alvo, QEvent* evento)
{
    // The same key is seen again at the widgets, and those that `entregaProxima` sends go straight
    // there; looking only at windows keeps them from being queued twice.
    if (!alvo->isWindowType())
        return false;
    switch (evento->type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto& tecla = *static_cast<QKeyEvent*>(evento);
        const bool pressionada = evento->type() == QEvent::KeyPress;
        // Besides the busy and closing cases, a new key queues behind older ones so as not to
        // overtake them. With a message box open it goes on to the box, since the older ones wait
        // for its end.
        if (ocupado() || (fechando() && pressionada) || (!m_guardadas.empty() && m_caixas == 0)) {
            m_guardadas.emplace_back(tecla.clone());
            return true;
        }
        if (!atrasDaQueAbre(alvo))
            return pressionada && recusaLeitura(tecla);
        guardaDeTras(tecla);
        return true;
    }
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
        // What a click then does is no part of the code scanned before.
        m_fechouJanela = false;
        return ocupado() || atrasDaQueAbre(alvo);
    case QEvent::Close:
        // Swallowing the event is not enough: left accepted, it would still let the window close.
        evento->setAccepted(!esperando());
        return esperando();
    default:
        return false;
    }
}

bool Teclado::atrasDaQueAbre(const QObject* janela) const
{
    return m_abrindo && m_abrindo->isVisible() && janela != m_abrindo->windowHandle();
}

/// Only a scan is brought over: a second Enter or F7 was not meant for a dialog that nobody had seen yet.
void Teclado::guardaDeTras(const QKeyEvent& tecla)
{
    std::vector<const QKeyEvent*> anteriores = m_emCurso.digitos();
    for (const auto& guardada : m_guardadas)
        anteriores.push_back(guardada.get());
    const bool segueDigito =
        !anteriores.empty() && EhDigito(*anteriores.back()) && VemDoLeitor(*anteriores.back(), tecla);
    // Whatever fails this test is lost, as the caller swallows the key either way. An Enter is
    // kept only when it follows a digit at a scanner's pace.
    if (tecla.type() != QEvent::KeyPress
        || !(EhDigito(tecla) || daQuantidade(tecla) || (EhEnter(tecla) && segueDigito)))
        return;
    m_guardadas.emplace_back(tecla.clone());
    retoma();
}

void Teclado::retoma()
{
    // Queued, so the key acts from the event loop and not inside the caller. Extra calls do no
    // harm: `entregaProxima` checks everything again.
    if (!m_guardadas.empty())
        QMetaObject::invokeMethod(this, &Teclado::entregaProxima, Qt::QueuedConnection);
}

void Teclado::entregaProxima()
{
    QWidget* janela = JanelaDaVez();
    if (ocupado() || fechando() || m_caixas > 0 || m_guardadas.empty() || !janela)
        return;
    const auto tira = [this] {
        std::unique_ptr<QKeyEvent> tecla = std::move(m_guardadas.front());
        m_guardadas.pop_front();
        return tecla;
    };
    // A whole code need not act on what has no use for it.
    if (size_t restam = leituraGuardada(); restam > 0 && !AceitaLeitura(janela->focusWidget())) {
        // The digits are shown to `recusaLeitura` without reaching the control, so the code is
        // dealt with whole at its Enter.
        for (; restam > 0; --restam) {
            if (const auto tecla = tira(); tecla->type() == QEvent::KeyPress)
                recusaLeitura(*tecla);
        }
        return retoma();
    }
    const std::unique_ptr<QKeyEvent> tecla = tira();
    // The key may open a dialog, for which the following ones were meant.
    retoma();
    // This key skips the window where the filter would have examined it, so a press is examined
    // here.
    if (tecla->type() != QEvent::KeyPress || !recusaLeitura(*tecla))
        QApplication::sendEvent(janela->focusWidget() ? janela->focusWidget() : janela, tecla.get());
}

/// How many of the keys kept make up the scanned code that comes next; 0 when none does.
size_t Teclado::leituraGuardada() const
{
    std::vector<const QKeyEvent*> digitos;
    for (size_t indice = 0; indice < m_guardadas.size(); ++indice) {
        const QKeyEvent& tecla = *m_guardadas[indice];
        if (tecla.type() != QEvent::KeyPress)
            continue;
        // The first press that is not a digit decides. Releases are passed over but counted: 8
        // digits with their releases put the Enter at index 16, and an accepted code gives 17.
        if (!EhDigito(tecla))
            return EncerraLeitura(digitos, tecla) ? indice + 1 : 0;
        digitos.push_back(&tecla);
    }
    return 0;
}

/// Sees each key before it acts. True for the Enter of a code that was scanned where none is asked, once what its
/// digits did has been undone.
bool Teclado::recusaLeitura(const QKeyEvent& tecla)
{
    QWidget* janela = JanelaDaVez();
    // A message box keeps what is scanned at it.
    if (!janela || dynamic_cast<TFormMensagem*>(janela) || tecla.isAutoRepeat())
        return false;
    m_fechouJanela = false;
    if (EhDigito(tecla)) {
        m_emCurso.acompanha(tecla, *janela);
        return false;
    }
    // Anything but a digit ends the code being followed, whether or not it proves to be a scan.
    Leitura lida = std::exchange(m_emCurso, {});
    if (!lida.termina(tecla))
        return false;
    // Read before `desfaz`, which may close this very window.
    const bool noCaixa = janela->property("papel") == "caixa";
    const Leitura::Fim fim = lida.desfaz();
    if (fim == Leitura::Fim::Aceita)
        return false;
    m_fechouJanela = fim == Leitura::Fim::JanelaFechada;
    Teclas leitura = lida.leva();
    // The Enter goes along, so that the code is complete when delivered later.
    leitura.emplace_back(tecla.clone());
    encaminha(std::move(leitura), noCaixa);
    return true;
}

void Teclado::encaminha(Teclas leitura, bool noCaixa)
{
    // With a message box open the code waits for its end; during the entry of an item it waits for
    // that item; otherwise it is dropped with a beep and a notice.
    if (m_caixas > 0) {
        std::ranges::move(leitura, std::back_inserter(m_guardadas));
    } else if (m_itens > 0) {
        std::ranges::move(leitura, std::back_inserter(m_proximosItens));
        MostraNotificacao("O código lido será lançado depois deste item.");
    } else {
        QApplication::beep();
        MostraNotificacao(noCaixa ? "O código lido não foi lançado.\nVolte com Esc e passe o produto novamente."
                                  : "O código lido foi ignorado.\nPasse-o novamente no campo do código.");
    }
}

EntradaDeItem::EntradaDeItem()
{
    if (tecladoAtual)
        ++tecladoAtual->m_itens;
}

EntradaDeItem::~EntradaDeItem()
{
    // Entries can nest, and only the end of the outermost one hands over the codes, ahead of the
    // keys already waiting.
    if (tecladoAtual && --tecladoAtual->m_itens == 0)
        tecladoAtual->devolve(std::exchange(tecladoAtual->m_proximosItens, {}));
}

#include "core/forms/Teclado.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>
#include <QWidget>

#include <span>

namespace {

Teclado* tecladoAtual = nullptr;

/// The shortest barcode, and the most that a scanner takes to send it.
constexpr size_t digitosDaLeitura = 8;
constexpr quint64 milissegundosDaLeitura = 500;

bool ehDigito(const QKeyEvent* tecla)
{
    return tecla->key() >= Qt::Key_0 && tecla->key() <= Qt::Key_9;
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
        const QScopedValueRollback esperando(m_nivelDaEspera, thread()->loopLevel());
        QApplication::processEvents();
        if (tempo.count() > 0) {
            QEventLoop laco;
            QTimer::singleShot(tempo, Qt::PreciseTimer, &laco, &QEventLoop::quit);
            ++m_nivelDaEspera;
            laco.exec();
        }
    }
    retoma();
}

bool Teclado::esperando() const
{
    return m_nivelDaEspera == thread()->loopLevel();
}

void Teclado::trava(bool travar)
{
    if (std::exchange(m_travado, travar) && !travar)
        retoma();
}

void Teclado::devolve(Qt::Key tecla, const QString& texto)
{
    m_guardadas.push_front(std::make_unique<QKeyEvent>(QEvent::KeyPress, tecla, Qt::NoModifier, texto));
}

void Teclado::semTeclasAntigas(const std::function<void()>& caixa)
{
    espera();
    {
        const QScopedValueRollback aberta(m_caixas, m_caixas + 1);
        caixa();
    }
    m_leitura.clear();
    retoma();
}

bool Teclado::retemLeitura(const QKeyEvent& tecla)
{
    const bool enter = tecla.key() == Qt::Key_Return || tecla.key() == Qt::Key_Enter;
    const bool daQuantidade = tecla.key() == Qt::Key_Asterisk || tecla.key() == Qt::Key_Comma;
    if (enter ? !encerraLeitura(tecla) : !ehDigito(&tecla) && !daQuantidade)
        return false;
    m_leitura.emplace_back(tecla.clone());
    if (enter)
        std::ranges::move(std::exchange(m_leitura, {}), std::back_inserter(m_guardadas));
    return true;
}

bool Teclado::encerraLeitura(const QKeyEvent& enter) const
{
    // The box may have opened in the middle of the scan.
    std::vector<const QKeyEvent*> teclas;
    for (const Teclas* parte : {&m_guardadas, &m_leitura}) {
        for (const auto& tecla : *parte) {
            if (tecla->type() == QEvent::KeyPress)
                teclas.push_back(tecla.get());
        }
    }
    if (teclas.size() < digitosDaLeitura)
        return false;
    const auto ultimas = std::span(teclas).last(digitosDaLeitura);
    return std::ranges::all_of(ultimas, ehDigito)
        && enter.timestamp() - ultimas.front()->timestamp() <= milissegundosDaLeitura;
}

bool Teclado::eventFilter(QObject* alvo, QEvent* evento)
{
    if (!alvo->isWindowType())
        return false;
    switch (evento->type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        if (!ocupado() && (m_guardadas.empty() || m_caixas > 0))
            return false;
        m_guardadas.emplace_back(static_cast<QKeyEvent*>(evento)->clone());
        return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
        return ocupado();
    case QEvent::Close:
        evento->setAccepted(!esperando());
        return esperando();
    default:
        return false;
    }
}

void Teclado::retoma()
{
    if (!m_guardadas.empty())
        QMetaObject::invokeMethod(this, &Teclado::entregaProxima, Qt::QueuedConnection);
}

void Teclado::entregaProxima()
{
    QWidget* janela = JanelaDaVez();
    if (ocupado() || m_caixas > 0 || m_guardadas.empty() || !janela)
        return;
    const std::unique_ptr<QKeyEvent> tecla = std::move(m_guardadas.front());
    m_guardadas.pop_front();
    // The key may open a dialog, for which the following ones were meant.
    retoma();
    QApplication::sendEvent(janela->focusWidget() ? janela->focusWidget() : janela, tecla.get());
}

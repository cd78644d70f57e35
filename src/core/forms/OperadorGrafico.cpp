/*
 * Talks to the operator through modal boxes and two floating cards, one for progress and one for
 * notices. Every box goes through `exibe`, which hides the progress card while the box is open and
 * says whether it was confirmed. The cards are placed by their own class, and the notice moves
 * away from the keys and fields of the active window. When the event loop runs out of work,
 * `aoFicarOcioso` lifts the keyboard lock and hides the progress card.
 */
#include "core/forms/OperadorGrafico.h"

#include "core/forms/FormIdentificacao.h"
#include "core/forms/FormInfoMotivo.h"
#include "core/forms/FormMensagem.h"

#include <QAbstractEventDispatcher>
#include <QProgressBar>
#include <QScreen>
#include <QTimer>
#include <QWindow>

using namespace std::chrono_literals;

/// A card that floats over the screens and never takes the keyboard from them.
class CartaoFlutuante : public QFrame {
public:
    explicit CartaoFlutuante(const QString& nome)
        : QFrame(nullptr, Qt::ToolTip | Qt::WindowDoesNotAcceptFocus)
    {
        setObjectName(nome);
        setAttribute(Qt::WA_ShowWithoutActivating);
        // The width is fixed so that the height can be worked out from the wrapped text.
        setFixedWidth(440);
        DefinePapel(this, "letreiro");
        DefinePapel(m_texto, "destaque");
        m_texto->setWordWrap(true);
        m_detalhe->setWordWrap(true);
        m_barra->setTextVisible(false);
        setLayout(EmColuna({m_texto, m_detalhe, m_barra}));
        layout()->setContentsMargins(24, 20, 24, 20);
        // Only notices start this timer; the progress card stays until something hides it.
        prazo.setSingleShot(true);
        connect(&prazo, &QTimer::timeout, this, &QWidget::hide);
    }

    void mostra(const Andamento& andamento, Qt::Alignment lugar)
    {
        m_texto->setText(andamento.texto);
        m_detalhe->setText(andamento.detalhe);
        // The empty parts are hidden before the card is measured, since hidden widgets take no
        // room in the layout.
        m_detalhe->setVisible(!andamento.detalhe.isEmpty());
        m_barra->setValue(andamento.percentual.value_or(0));
        m_barra->setVisible(andamento.percentual.has_value());
        setGeometry(QStyle::alignedRect(Qt::LeftToRight, lugar, {width(), heightForWidth(width())}, area()));
        show();
    }

    /// Moves up from the lower right corner to where it hides nothing of the screen in use but lists and blank space.
    void desvia()
    {
        // Where the captions and totals leave no room, at least the keys and fields stay in sight.
        for (const bool comTextos : {true, false}) {
            // The second try ignores captions. If that fails too, the card stays where it is.
            if (const auto lugar = lugarVago(ocupados(comTextos)))
                return move(*lugar);
        }
    }

    QTimer prazo;

private:
    QRect area() const { return screen()->availableGeometry().marginsRemoved({16, 16, 16, 16}); }

    // Gives the places in screen coordinates, as the card's own position is. Grids are left out,
    // so the card may cover them; with no active window the list is empty and any place will do.
    static QList<QRect> ocupados(bool comTextos)
    {
        QList<QRect> lugares;
        const QWidget* tela = QApplication::activeWindow();
        for (const QWidget* controle : tela ? tela->findChildren<QWidget*>() : QWidgetList()) {
            const auto* rotulo = qobject_cast<const QLabel*>(controle);
            const bool campo = qobject_cast<const QAbstractButton*>(controle)
                || qobject_cast<const QLineEdit*>(controle) || qobject_cast<const QComboBox*>(controle)
                || qobject_cast<const QPlainTextEdit*>(controle);
            if (controle->isVisible() && (campo || (comTextos && rotulo && !rotulo->text().isEmpty())))
                lugares << QRect(controle->mapToGlobal(QPoint()), controle->size());
        }
        return lugares;
    }

    std::optional<QPoint> lugarVago(const QList<QRect>& ocupados) const
    {
        const auto vago = [&](QPoint canto) {
            return std::ranges::none_of(ocupados, [&](const QRect& o) { return o.intersects({canto, size()}); });
        };
        // A place that is still free is kept, so the card does not jump about for nothing.
        if (vago(pos()))
            return pos();
        constexpr int passo = 12;
        // Goes leftwards along each row, then up to the next. In an area whose right edge is at
        // 1007, a card 440 wide is tried at 567, 555, 543 and so on.
        for (int y = area().bottom() - height(); y >= area().top(); y -= passo) {
            for (int x = area().right() - width(); x >= area().left(); x -= passo) {
                if (vago({x, y}))
                    return QPoint(x, y);
            }
        }
        return std::nullopt;
    }

    QLabel* m_texto = new TRotulo;
    QLabel* m_detalhe = new TRotulo;
    QProgressBar* m_barra = new QProgressBar;
};

OperadorGrafico::OperadorGrafico()
    : m_status(std::make_unique<CartaoFlutuante>("Status"))
    , m_notificacao(std::make_unique<CartaoFlutuante>("Notificacao"))
{
    // The dispatcher must exist by now, so the application object has to be created before this
    // one.
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, &m_teclado,
                     [this] { aoFicarOcioso(); });
    // A dialog that opens meanwhile has keys and fields of its own.
    QObject::connect(
        qApp, &QGuiApplication::focusWindowChanged, m_notificacao.get(),
        [this] {
            // The connection is queued, so this runs from the event loop and not in the middle of
            // the focus change.
            if (m_notificacao->isVisible())
                m_notificacao->desvia();
        },
        Qt::QueuedConnection);
}

// Defined here, where `CartaoFlutuante` is complete, as the owning pointers need in order to
// delete the cards.
OperadorGrafico::~OperadorGrafico() = default;

void OperadorGrafico::atencao(const QString& texto)
{
    avisa(TipoMensagem::Atencao, texto);
}

void OperadorGrafico::informa(const QString& texto)
{
    avisa(TipoMensagem::Informacao, texto);
}

void OperadorGrafico::erro(const QString& texto)
{
    avisa(TipoMensagem::Erro, texto);
}

/// An empty text takes back a notice that has been heeded.
void OperadorGrafico::notifica(const QString& texto)
{
    if (texto.isEmpty())
        return m_notificacao->hide();
    // Showing puts the card back in the corner with its new size, which `desvia` then needs to
    // look for room. Starting the timer again gives a second notice its full six seconds.
    m_notificacao->mostra({.texto = "Atenção", .detalhe = texto}, Qt::AlignRight | Qt::AlignBottom);
    m_notificacao->desvia();
    m_notificacao->prazo.start(6s);
}

bool OperadorGrafico::pergunta(const QString& texto, bool padrao)
{
    TFormMensagem caixa(padrao ? TipoMensagem::PerguntaSim : TipoMensagem::PerguntaNao, texto);
    return exibe(caixa);
}

std::optional<OpcaoEscolhida> OperadorGrafico::escolhe(const Escolha& escolha)
{
    TFormEscolheOpcao caixa(escolha);
    // A box closed without confirming gives no option, whatever was marked in it.
    return exibe(caixa) ? std::optional(caixa.escolhida()) : std::nullopt;
}

int OperadorGrafico::liberacaoSupervisor(const QString& mensagem)
{
    TFormLiberacaoSupervisor caixa(mensagem);
    // Zero stands for a release that was not given.
    return exibe(caixa) ? caixa.codigo() : 0;
}

std::optional<QString> OperadorGrafico::motivo(int maximo)
{
    TFormInfoMotivo caixa(maximo);
    return exibe(caixa) ? std::optional(caixa.motivo()) : std::nullopt;
}

void OperadorGrafico::status(const Andamento& andamento)
{
    if (andamento.texto.isEmpty())
        return m_status->hide();
    // Read before the card is shown, since afterwards it is always visible. Only a card just
    // opened waits for the desktop, in up to 20 turns of 5 ms, about 100 ms; later updates skip
    // that.
    const bool abrindo = !m_status->isVisible();
    m_status->mostra(andamento, Qt::AlignCenter);
    m_teclado.espera();
    // A new window can be painted only once the desktop has put it up.
    for (int vez = 0; abrindo && vez < 20 && !m_status->windowHandle()->isExposed(); ++vez)
        m_teclado.espera(5ms);
}

void OperadorGrafico::travaTeclado(bool travar)
{
    m_teclado.trava(travar);
}

void OperadorGrafico::aguarda(std::chrono::milliseconds tempo)
{
    m_teclado.espera(tempo);
}

void OperadorGrafico::avisa(TipoMensagem tipo, const QString& texto)
{
    TFormMensagem caixa(tipo, texto);
    exibe(caixa);
}

bool OperadorGrafico::exibe(TFormPadrao& caixa)
{
    // Remembered before hiding, so that the card comes back after the box only if it was up.
    const bool haviaStatus = m_status->isVisible();
    m_status->hide();
    bool confirmada = false;
    m_teclado.semTeclasAntigas([&] { confirmada = caixa.exibe(); });
    m_status->setVisible(haviaStatus);
    return confirmada;
}

/// The program is waiting for the operator: a lock or a status window left behind would only be in the way.
void OperadorGrafico::aoFicarOcioso()
{
    // The event loop also goes idle during a wait that the program itself asked for, as in
    // `status` or `aguarda`; without this the progress card would vanish while still in use.
    if (m_teclado.esperando())
        return;
    m_teclado.trava(false);
    m_status->hide();
    // Another screen may have been opened under it.
    if (m_notificacao->isVisible())
        m_notificacao->desvia();
}

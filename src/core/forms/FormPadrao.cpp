/*
 * Gives the dialogs their frame, buttons, life cycle and keyboard. `exec` or `setVisible` runs
 * `prepara` once per opening, and `done` clears `m_preparado` so that the next opening prepares
 * again. An event filter on the application sees keys, clicks and focus changes before the
 * controls do; keys go through `trataTecla` to `FormKeyDown`, which tries shortcuts, then buttons,
 * then its own keys. Fields are checked in `sai`, which validates and runs the exit handlers. A
 * refusal is an exception: it skips whatever was to follow, up to the nearest `Protege`.
 */
#include "core/forms/FormPadrao.h"

#include "core/Dados.h"
#include "core/forms/FormCalculadora.h"
#include "core/forms/Teclado.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QScreen>
#include <QTimer>

#include <cxxabi.h>

namespace {

/// Past this the buttons of the bar go on in another row, so that it fits the smallest screen.
constexpr int larguraDaFilaDeBotoes = 620;
constexpr int espacoEntreBotoes = 6;

/// Room for the title bar and borders that the desktop adds, whose size is not known before the window shows.
constexpr QSize molduraDaJanela(8, 38);

bool emEdicao(const QWidget* controle)
{
    // Qt sets this flag when the user types and clears it in `setText`, so a field filled by code
    // does not count.
    const auto* edit = qobject_cast<const QLineEdit*>(controle);
    return edit && edit->isModified();
}

/// Whether a name stands where a code belongs. Read as a number, it would mean none.
bool temNome(const QWidget* controle)
{
    const auto* edit = dynamic_cast<const TAlignEdit*>(controle);
    return edit && !edit->nome().isEmpty();
}

bool contem(const QWidget* controle, const QWidget* foco)
{
    // A null control or a null focus gives false.
    return controle && (controle == foco || controle->isAncestorOf(foco));
}

bool ehEditorDeCelula(const QWidget* foco)
{
    // Qt makes a cell's editor a child of the view's viewport, so the view is its grandparent.
    return foco && foco->parentWidget() && qobject_cast<const QAbstractItemView*>(foco->parentWidget()->parentWidget());
}

/// Adds a button to the bar, whose rows follow the order of the keys.
void poeNaBarra(QBoxLayout* barra, TBotao* novo)
{
    QList<TBotao*> botoes;
    // Empties the bar to lay it out anew. Deleting an old row leaves its buttons alive, as a
    // layout does not own its widgets.
    while (const std::unique_ptr<QLayoutItem> fila{barra->takeAt(0)}) {
        for (int lugar = 0; lugar < fila->layout()->count(); ++lugar) {
            if (auto* botao = dynamic_cast<TBotao*>(fila->layout()->itemAt(lugar)->widget()))
                botoes << botao;
        }
    }
    botoes << novo;
    // Modifiers are the high bits of the combined value, so plain function keys come before Ctrl
    // combinations. Buttons with equal keys keep the order in which they were added.
    std::ranges::stable_sort(botoes, {}, [](const TBotao* botao) { return botao->tecla().toCombined(); });

    QBoxLayout* fila = nullptr;
    int ocupado = 0;
    for (TBotao* botao : botoes) {
        const int largura = botao->sizeHint().width() + espacoEntreBotoes;
        ocupado += largura;
        // Widths of 300, 300 and 100, spacing included, add up to 600 and then 700: the third
        // button opens a row and counting restarts at 100.
        if (!fila || ocupado > larguraDaFilaDeBotoes) {
            fila = EmLinha({});
            fila->setSpacing(espacoEntreBotoes);
            barra->addLayout(fila);
            ocupado = largura;
        }
        fila->insertWidget(fila->count() - 1, botao);
    }
}

QKeyCombination semVariantes(const QKeyEvent& evento)
{
    // Keypad Enter counts as Return and the keypad modifier is dropped, so that handlers compare
    // with one form of each key.
    const auto tecla = evento.key() == Qt::Key_Enter ? Qt::Key_Return : Qt::Key(evento.key());
    return QKeyCombination(evento.modifiers() & ~Qt::KeypadModifier, tecla);
}

/// Only the customer would miss a line that was typed and not added to the grid.
void perguntaPeloItemDigitado(const QWidget& corpo)
{
    for (QLineEdit* campo : corpo.findChildren<QLineEdit*>()) {
        if (campo->property("papel") != "item" || ControleVazio(campo) || !campo->isEnabled() || EstaOculto(campo))
            continue;
        // A yes goes on to the next such field. A no focuses this one and throws, so
        // `botaoPrincipal` never reaches its action.
        if (PerguntaDefNao("O item " + campo->text() + " foi digitado e não foi incluído.\nDeseja finalizar sem ele?"))
            continue;
        Foca(campo);
        throw Abortado();
    }
}

void executa(const std::multimap<const QWidget*, TFormPadrao::Acao>& acoes, const QWidget* controle)
{
    // A multimap keeps equal keys in order of insertion, so a control's handlers run in the order
    // they were registered.
    for (auto [acao, fim] = acoes.equal_range(controle); acao != fim; ++acao)
        acao->second();
}

} // namespace

TFormPadrao::TFormPadrao(const QString& titulo, const QString& subtitulo)
{
    auto* textos = EmColuna({lblTitle1, lblTitle2});
    textos->setSpacing(2);
    pnlTitulo->setLayout(EmLinha({textos, ItemDeTela::folga()}));
    pnlTitulo->layout()->setContentsMargins(16, 12, 16, 12);

    pnlCorpo->setLayout(new QVBoxLayout);
    pnlCorpo->layout()->setContentsMargins(16, 14, 16, 14);
    pnlCorpo->layout()->setSpacing(10);

    m_botoes->setSpacing(espacoEntreBotoes);
    pnlRodape->setLayout(EmLinha({m_botoes, ItemDeTela::folga(), m_saidas}));
    pnlRodape->layout()->setContentsMargins(16, 10, 16, 10);
    pnlRodape->layout()->setAlignment(m_saidas, Qt::AlignBottom);
    // The footer shows up with its first button, and the status line with its first text.
    AcessarVisible({pnlRodape, BarraStatus}, false);

    auto* coluna = new QVBoxLayout(this);
    coluna->setContentsMargins({});
    coluna->setSpacing(0);
    for (QWidget* parte : QWidgetList{pnlTitulo, pnlCorpo, BarraStatus, pnlRodape})
        coluna->addWidget(parte, parte == pnlCorpo ? 1 : 0);

    setWindowTitle(titulo);
    SetTitulo(titulo, subtitulo);
    // On the application the filter also sees other windows, so `eventFilter` has to discard what
    // is not this form's.
    qApp->installEventFilter(this);
}

TFormPadrao::~TFormPadrao()
{
    qApp->removeEventFilter(this);
}

QString TFormPadrao::nomeDaClasse() const
{
    // The demangled name is allocated with `malloc`, hence `std::free`. Of "a::TFormX" only
    // "TFormX" is kept. Inside a constructor `typeid` gives the class under construction, so the
    // final name is known only later, as in `prepara`.
    const std::unique_ptr<char, void (*)(void*)> nome(
        abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr), std::free);
    return QString(nome.get()).section("::", -1);
}

int TFormPadrao::exec()
{
    prepara();
    // `FormShow` may have closed the form already; its result is then returned without opening a
    // window.
    const bool fechouAoAbrir = !m_preparado;
    if (fechouAoAbrir)
        return result();
    Teclado* teclado = Teclado::atual();
    if (teclado)
        teclado->abre(*this);
    const int resultado = QDialog::exec();
    if (teclado)
        teclado->fechou(*this);
    return resultado;
}

void TFormPadrao::reject()
{
    // If `FormCloseQuery` returns false or throws, `done` is not reached and the form stays open.
    Protege([this] {
        if (FormCloseQuery())
            done(Rejected);
    });
}

void TFormPadrao::done(int resultado)
{
    // Guarded by itself, so that a failure in `FormClose` does not keep the window from closing.
    Protege([this] { FormClose(); });
    // Keys already on their way to this window would be lost with it.
    if (Teclado* teclado = Teclado::atual()) {
        teclado->espera();
        teclado->fecha(*this);
    }
    m_preparado = false;
    QDialog::done(resultado);
}

void TFormPadrao::setVisible(bool visivel)
{
    // The window stays hidden when the preparation failed, or when the form closed itself during
    // it.
    if (visivel && !m_preparado && !(Protege([this] { prepara(); }) && m_preparado))
        return;
    // Put off until the event loop runs again, with the window already shown. Bound to
    // `m_ouvinte`, it is dropped if the form is destroyed first.
    if (visivel && !isVisible())
        QTimer::singleShot(0, &m_ouvinte, [this] { Protege([this] { FormActivate(); }); });
    QDialog::setVisible(visivel);
}

void TFormPadrao::prepara()
{
    // Set before `FormShow`, because a `done` called in there clears it, and that is how the rest
    // of the opening learns of it.
    m_preparado = true;
    setObjectName(nomeDaClasse());
    FormShow();
    if (m_preparado)
        aposFormShow();
    // Left to itself, Qt would squeeze the form into two thirds of the screen.
    if (!testAttribute(Qt::WA_Resized)) {
        // The style must be applied before `sizeHint` is read. A form that has called `SetTamanho`
        // already has `WA_Resized` and keeps its size.
        ensurePolished();
        SetTamanho(sizeHint().width(), sizeHint().height());
    }
    ordenaFoco();
    // A focus chosen by the constructor or by `FormShow` is respected.
    if (!focusWidget())
        FocusPrin();
}

void TFormPadrao::ordenaFoco()
{
    // After the last field comes the button that confirms, then the rest of the bar.
    QWidgetList controles = ControlesEmOrdem(pnlCorpo);
    QWidgetList barra = ControlesEmOrdem(pnlRodape);
    // `indexOf` gives -1 for the buttons of the left bar, which go behind the exits, each group in
    // its own order.
    std::ranges::stable_partition(barra, [this](QWidget* botao) { return m_saidas->indexOf(botao) >= 0; });
    controles += barra;
    for (qsizetype indice = 1; indice < controles.size(); ++indice)
        setTabOrder(controles[indice - 1], controles[indice]);
}

void TFormPadrao::monta(ItensDeTela itens)
{
    for (const ItemDeTela& item : itens)
        item.entraEm(static_cast<QBoxLayout*>(pnlCorpo->layout()));
}

void TFormPadrao::SetTitulo(const QString& titulo, const QString& subtitulo)
{
    lblTitle1->setText(titulo);
    lblTitle2->setText(subtitulo);
    lblTitle2->setVisible(!subtitulo.isEmpty());
    pnlTitulo->setVisible(!titulo.isEmpty());
}

void TFormPadrao::SetTamanho(int largura, int altura)
{
    // On an available area of 1024 by 768 the limit is 1016 by 730, so 1000 by 700 fits and a
    // height of 800 is cut to 730.
    resize(QSize(largura, altura).boundedTo(screen()->availableSize() - molduraDaJanela));
}

TBotao* TFormPadrao::criaBotao(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla)
{
    // A default `QKeyCombination` holds `Key_unknown`; the key is then taken from the button's
    // name.
    auto* novo = cria<TBotao>(nome, rotulo, tecla.key() == Qt::Key_unknown ? TBotao::teclaDoNome(nome) : tecla);
    // Esc gives the name up, and F2 opens a list by itself.
    const bool semCodigo = novo->tecla() == Qt::Key_Escape || novo->tecla() == Qt::Key_F2;
    aoSinal(novo, &QPushButton::clicked, [this, semCodigo, acao = std::move(acao)] {
        // Gives the exit handler its chance to turn the name into a code. If `sai` refuses, its
        // exception keeps `acao` from running.
        if (!semCodigo && temNome(focusWidget()))
            sai(focusWidget());
        acao();
    });
    return novo;
}

TBotao* TFormPadrao::botao(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla)
{
    TBotao* novo = criaBotao(nome, rotulo, std::move(acao), tecla);
    poeNaBarra(m_botoes, novo);
    pnlRodape->show();
    return novo;
}

TBotao* TFormPadrao::botaoDeSaida(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla)
{
    TBotao* novo = criaBotao(nome, rotulo, std::move(acao), tecla);
    m_saidas->addWidget(novo);
    pnlRodape->show();
    return novo;
}

TBotao* TFormPadrao::botaoPrincipal(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla)
{
    const auto confirma = [this, acao = std::move(acao)] {
        // Each check stops the action by throwing. The field comes first, as its exit handler may
        // still change what the second check looks at.
        validaCampoEmEdicao();
        perguntaPeloItemDigitado(*pnlCorpo);
        acao();
    };
    TBotao* novo = botaoDeSaida(nome, rotulo, confirma, tecla);
    DefinePapel(novo, "principal");
    return novo;
}

TBotao* TFormPadrao::botaoFechar(const QString& nome, const QString& rotulo)
{
    return botaoDeSaida(
        nome, rotulo, [this] { fecha(); }, Qt::Key_Escape);
}

void TFormPadrao::aoSair(QWidget* controle, Acao acao)
{
    // It is the exit handler that can replace a name by a code, so registering one lets the field
    // take names. `sai` refuses a name that is still there afterwards.
    if (auto* edit = dynamic_cast<TAlignEdit*>(controle))
        edit->AceitaNome();
    m_aoSair.emplace(controle, std::move(acao));
}

void TFormPadrao::aoEntrar(QWidget* controle, Acao acao)
{
    m_aoEntrar.emplace(controle, std::move(acao));
}

void TFormPadrao::aoMudar(QWidget* controle, Acao acao)
{
    // Picks the signal by the kind of control. For a grid it belongs to the current selection
    // model, which Qt replaces along with the model, so the model must be set before this call.
    if (auto* edit = qobject_cast<QLineEdit*>(controle))
        aoSinal(edit, &QLineEdit::textChanged, acao);
    else if (auto* combo = qobject_cast<QComboBox*>(controle))
        aoSinal(combo, &QComboBox::currentIndexChanged, acao);
    else if (auto* caixa = qobject_cast<QAbstractButton*>(controle))
        aoSinal(caixa, &QAbstractButton::toggled, acao);
    else if (auto* memo = qobject_cast<QPlainTextEdit*>(controle))
        aoSinal(memo, &QPlainTextEdit::textChanged, acao);
    else if (auto* abas = qobject_cast<QTabWidget*>(controle))
        aoSinal(abas, &QTabWidget::currentChanged, acao);
    else if (auto* grade = qobject_cast<QAbstractItemView*>(controle))
        aoSinal(grade->selectionModel(), &QItemSelectionModel::currentRowChanged, acao);
    else if (auto* grupo = dynamic_cast<TGrupoOpcoes*>(controle))
        connect(&grupo->botoes, &QButtonGroup::idToggled, &m_ouvinte, [acao](int, bool marcado) {
            // Choosing an option toggles two buttons, the old one off and the new one on. Only the
            // second counts, so the action runs once.
            if (marcado)
                Protege(acao);
        });
    else
        throw std::logic_error("aoMudar: " + controle->objectName().toStdString() + " holds no value");
}

void TFormPadrao::aoTeclar(QWidget* controle, QKeyCombination tecla, Acao acao)
{
    // The latest comes first, so that a form can take a key over from its base.
    m_atalhos.insert(m_atalhos.begin(), {controle, tecla, std::move(acao)});
}

void TFormPadrao::aoEscolher(QAbstractItemView* grade, Acao acao)
{
    // Does nothing on Enter or a double click while no row is current.
    const auto naLinha = [grade, acao = std::move(acao)] {
        if (grade->currentIndex().isValid())
            acao();
    };
    aoTeclar(grade, Qt::Key_Return, naLinha);
    aoSinal(grade, &QAbstractItemView::doubleClicked, naLinha);
}

void TFormPadrao::VerificaEdits(std::initializer_list<CampoExigido> campos)
{
    for (auto [controle, nome] : campos) {
        if (EstaOculto(controle))
            continue;
        // Without a name, the label's text serves: "Código:" is reported as "Código".
        if (nome.isEmpty() && RotuloDe(controle))
            nome = RotuloDe(controle)->text();
        if (nome.endsWith(u':'))
            nome.chop(1);
        // The first empty field ends the check, so list the fields in the order in which they
        // should be asked for.
        if (ControleVazio(controle))
            recusa(controle, "Favor informar o campo \"" + nome + "\".");
    }
}

void TFormPadrao::recusa(QWidget* controle, const QString& mensagem)
{
    Foca(controle);
    // The mark lasts until the next key, in `trataTecla`, or until the focus leaves, in
    // `focoChegou`.
    DefineEstado(controle, "recusado", true);
    AbortaComMsg(mensagem);
}

QWidgetList TFormPadrao::edits() const
{
    static const QRegularExpression nome("^edt");
    return findChildren<QWidget*>(nome);
}

void TFormPadrao::LimparCampos()
{
    for (QWidget* controle : edits())
        LimpaControle(controle);
}

void TFormPadrao::PreencheFormulario(const Linha& linha)
{
    for (QWidget* controle : edits()) {
        // The object's name is the link to the row: "edtNome" takes column "Nome". A field whose
        // column is absent is left untouched.
        if (const QString coluna = controle->objectName().mid(3); linha.tem(coluna))
            PreencheControle(controle, linha[coluna], linha.tipo(coluna));
    }
}

bool TFormPadrao::VerificaFoco(const QWidgetList& controles) const
{
    return std::ranges::any_of(controles, [this](QWidget* controle) { return contem(controle, focusWidget()); });
}

QWidgetList TFormPadrao::entradas() const
{
    QWidgetList controles = ControlesEmOrdem(pnlCorpo);
    // A control without a `readOnly` property yields false there and stays in the list.
    controles.removeIf([](QWidget* controle) {
        return !controle->isEnabled() || EstaOculto(controle) || controle->property("readOnly").toBool()
            || qobject_cast<QPushButton*>(controle);
    });
    return controles;
}

void TFormPadrao::FocusPrin()
{
    if (const QWidgetList controles = entradas(); !controles.isEmpty())
        Foca(controles.first());
    else if (m_saidas->count() > 0)
        m_saidas->itemAt(0)->widget()->setFocus();
}

void TFormPadrao::validaCampoEmEdicao()
{
    if (emEdicao(focusWidget()))
        sai(focusWidget());
}

void TFormPadrao::Status(const QString& texto)
{
    BarraStatus->setText(texto);
    BarraStatus->setVisible(!texto.isEmpty());
}

void TFormPadrao::dica(QWidget* controle, std::function<QString()> texto)
{
    // Kept as a function and called whenever the control receives the focus, so the text may
    // depend on the moment.
    m_dicas[controle] = std::move(texto);
    BarraStatus->setWordWrap(true);
    // The line keeps its room, or fields and buttons would jump under the mouse.
    if (BarraStatus->text().isEmpty())
        Status(" ");
}

void TFormPadrao::dica(QWidget* controle, const QString& texto)
{
    dica(controle, [texto] { return texto; });
}

void TFormPadrao::trocaDica(const QWidget* controle)
{
    // The earlier text comes back only if the hint is still on show; a message written since then
    // stays.
    if (!m_dicaNaTela.isEmpty() && BarraStatus->text() == m_dicaNaTela)
        Status(m_statusSemDica.isEmpty() ? " " : m_statusSemDica);
    m_dicaNaTela.clear();
    const auto dica = m_dicas.find(controle);
    if (dica == m_dicas.end())
        return;
    m_dicaNaTela = dica->second();
    if (m_dicaNaTela.isEmpty())
        return;
    m_statusSemDica = BarraStatus->text();
    Status(m_dicaNaTela);
}

bool TFormPadrao::eventFilter(QObject* alvo, QEvent* evento)
{
    const QEvent::Type tipo = evento->type();
    // Left to itself, Qt would place the window without its title bar, which a tall one then has above the screen.
    if (tipo == QEvent::Show && alvo == this && !testAttribute(Qt::WA_Moved) && !isMaximized()) {
        adjustPosition(nullptr);
        // That moves nothing where the desktop places windows itself.
        if (testAttribute(Qt::WA_Moved)) {
            const int topo = screen()->availableGeometry().top() + molduraDaJanela.height();
            // With the screen's top at 0 the contents may start no higher than 38: a window at 10
            // moves down by 28, one at 50 stays.
            move(x(), y() + std::max(0, topo - geometry().top()));
        }
    }
    const bool entrada = tipo == QEvent::KeyPress || tipo == QEvent::MouseButtonPress;
    // False lets the event go on to its target.
    if ((!entrada && tipo != QEvent::FocusIn && tipo != QEvent::Wheel) || !alvo->isWidgetType())
        return false;
    auto* controle = static_cast<QWidget*>(alvo);
    if (controle->window() != this)
        return false;
    // Neither an answer to a message box nor a key held back during a wait is one: the operation goes on.
    if (entrada)
        BancoCentral().novaTentativa();
    // Only a tab bar clicked or scrolled during an edit is held back. Other clicks pass, and the
    // field is checked once the focus arrives elsewhere.
    if (tipo == QEvent::MouseButtonPress || tipo == QEvent::Wheel)
        return emEdicao(focusWidget()) && viraAposConferir(qobject_cast<QTabBar*>(controle), *evento);
    if (tipo == QEvent::FocusIn) {
        focoChegou(controle, static_cast<QFocusEvent*>(evento)->reason());
        return false;
    }
    // A key that its control does not want comes by again for each of the control's parents.
    return controle == (focusWidget() ? focusWidget() : this) && trataTecla(*static_cast<QKeyEvent*>(evento));
}

bool TFormPadrao::trataTecla(const QKeyEvent& evento)
{
    const QKeyCombination tecla = semVariantes(evento);
    QWidget* foco = focusWidget();
    // The view itself uses these keys to commit or drop the cell's edit.
    if (ehEditorDeCelula(foco) && (tecla == Qt::Key_Return || tecla == Qt::Key_Escape || tecla == Qt::Key_Tab))
        return false;
    // A key held down must not confirm twice, nor close one form after another.
    const bool comando = tecla == Qt::Key_Escape || (tecla.key() >= Qt::Key_F1 && tecla.key() <= Qt::Key_F12);
    if (comando && evento.isAutoRepeat())
        return true;
    if (foco && foco->property("recusado").toBool())
        DefineEstado(foco, "recusado", false);
    // Stays true if `FormKeyDown` throws, so that the control does not act on a key whose handling
    // was interrupted.
    bool tratada = true;
    Protege([&] { tratada = FormKeyDown(tecla); });
    return tratada;
}

bool TFormPadrao::FormKeyDown(QKeyCombination tecla)
{
    // Shortcuts win over buttons, and both over the keys below. A close button thus answers Esc
    // before the plain `fecha` does.
    if (executaAtalho(tecla) || acionaBotao(tecla))
        return true;
    if (tecla == (Qt::CTRL | Qt::Key_F1))
        return acionaBotao(TBotao::teclaDoNome("btnPrint"));
    // The tabs themselves would take Ctrl+Tab, and turn the page without a check.
    if (tecla == (Qt::CTRL | Qt::Key_PageDown) || tecla == (Qt::CTRL | Qt::Key_Tab))
        return viraPagina(1);
    if (tecla == (Qt::CTRL | Qt::Key_PageUp))
        return viraPagina(-1);
    if (tecla == Qt::Key_Return)
        return trataEnter();
    if (tecla == Qt::Key_Tab || tecla.key() == Qt::Key_Backtab)
        return trataTab(tecla == Qt::Key_Tab);
    if (tecla == Qt::Key_Escape)
        fecha();
    else if (tecla == Qt::Key_F12)
        TFormCalculadora().exibe();
    else
        return false;
    return true;
}

bool TFormPadrao::executaAtalho(QKeyCombination tecla)
{
    // Looks first at the shortcuts of controls that hold the focus, then at those of the form
    // itself, so a field can give a key its own meaning.
    for (const bool doFormulario : {false, true}) {
        const auto atalho = std::ranges::find_if(m_atalhos, [&](const Atalho& candidato) {
            return candidato.tecla == tecla
                && (candidato.controle == this ? doFormulario : contem(candidato.controle, focusWidget()));
        });
        if (atalho != m_atalhos.end()) {
            // Runs a copy, as the action may call `aoTeclar`, which inserts into `m_atalhos` and
            // may move the stored one.
            Acao(atalho->acao)();
            return true;
        }
    }
    return false;
}

bool TFormPadrao::acionaBotao(QKeyCombination tecla)
{
    // An unknown key must not match a button whose own key is unknown.
    if (tecla.key() == Qt::Key_unknown)
        return false;
    for (QPushButton* candidato : findChildren<QPushButton*>()) {
        auto* comTecla = dynamic_cast<TBotao*>(candidato);
        // Hidden and disabled buttons are passed over, so that two buttons can share a key if only
        // one is available at a time.
        if (comTecla && comTecla->tecla() == tecla && comTecla->isVisible() && comTecla->isEnabled()) {
            comTecla->click();
            return true;
        }
    }
    return false;
}

bool TFormPadrao::trataEnter()
{
    QWidget* foco = focusWidget();
    const auto* memo = qobject_cast<QPlainTextEdit*>(foco);
    // A memo needs Enter for its line breaks, and a grid handles it by itself.
    if ((memo && !memo->isReadOnly()) || qobject_cast<QAbstractItemView*>(foco))
        return false;
    if (auto* emFoco = qobject_cast<QPushButton*>(foco))
        emFoco->click();
    else
        mudaDeCampo();
    return true;
}

/// A tab takes no focus, so the field being typed is checked first, and the page turns only once it was accepted.
bool TFormPadrao::viraAposConferir(QTabBar* abas, const QEvent& clique)
{
    if (!abas)
        return false;
    // As in `focoChegou`, the click is let finish first.
    QTimer::singleShot(0, abas, [this, abas, clique = std::shared_ptr<QEvent>(clique.clone())] {
        Protege([&] {
            validaCampoEmEdicao();
            // The copy is needed because Qt's own event is gone once the filter has returned.
            // Calling `event` directly bypasses the filters, and the cast is there because
            // `QTabBar` declares it protected. A refused field throws before this line, so the
            // page stays.
            static_cast<QObject*>(abas)->event(clique.get());
        });
    });
    return true;
}

bool TFormPadrao::viraPagina(int passo)
{
    auto* abas = findChild<QTabWidget*>();
    if (!abas)
        return false;
    validaCampoEmEdicao();
    for (int vez = 1; vez < abas->count(); ++vez) {
        // Adding the count keeps the dividend positive: with 4 pages, going back from page 0 gives
        // (0 + 4 - 1) % 4 = 3. Hidden and disabled pages are skipped, and with no other page
        // available the current one stays.
        const int pagina = (abas->currentIndex() + abas->count() + passo * vez) % abas->count();
        if (abas->isTabVisible(pagina) && abas->isTabEnabled(pagina)) {
            abas->setCurrentIndex(pagina);
            break;
        }
    }
    return true;
}

void TFormPadrao::mudaDeCampo()
{
    if (podeSeguir(true))
        passaAoProximoCampo();
}

bool TFormPadrao::trataTab(bool adiante)
{
    // Forward, the field is checked even if untouched, as with Enter. Backward, only an edited one
    // is, so the user can go back from a required field left empty.
    if (podeSeguir(adiante))
        focusNextPrevChild(adiante);
    return true;
}

/// Checks the focused field; false when its handler has already moved the focus or closed the form.
bool TFormPadrao::podeSeguir(bool mesmoSemEdicao)
{
    // A `QPointer`, as an exit handler may destroy the field.
    const QPointer<QWidget> origem = focusWidget();
    if (origem && (mesmoSemEdicao || emEdicao(origem)))
        sai(origem);
    return focusWidget() == origem && isVisible();
}

void TFormPadrao::focoChegou(QWidget* controle, Qt::FocusReason motivo)
{
    // The same control receives the focus again when its window is reactivated; that is no change,
    // so no handler runs.
    const QPointer<QWidget> anterior = std::exchange(m_focado, controle);
    if (anterior == controle)
        return;
    if (anterior && anterior->property("recusado").toBool())
        DefineEstado(anterior, "recusado", false);
    // The click is let finish first: the handler may open a dialog.
    if (motivo == Qt::MouseFocusReason && emEdicao(anterior))
        QTimer::singleShot(0, &m_ouvinte, [this, anterior] {
            if (anterior)
                Protege([&] { sai(anterior); });
        });
    trocaDica(controle);
    if (m_aoEntrar.contains(controle))
        Protege([&] { executa(m_aoEntrar, controle); });
}

void TFormPadrao::sai(QWidget* controle)
{
    auto* edit = dynamic_cast<TAlignEdit*>(controle);
    // Tells, after a failure, whether a handler has already sent the focus somewhere. If it has
    // not, the focus returns to the refused field.
    const QWidget* focoAntes = focusWidget();
    try {
        if (edit) {
            edit->valida();
            // Cleared before the handlers run, so that a focus change they cause does not find the
            // field still in edit and check it again.
            edit->setModified(false);
        }
        executa(m_aoSair, controle);
        // The handlers had their chance to put a code in the name's place.
        if (temNome(controle))
            recusa(controle, "Informe o código.");
    } catch (...) {
        if (focusWidget() == focoAntes)
            Foca(controle);
        // A refused text counts as edited again, so the next attempt to leave is checked too. An
        // empty field does not, and can be left by a click or Shift+Tab.
        if (edit)
            edit->setModified(!edit->text().isEmpty());
        // Passed on so that the caller's next step, such as a button's action or a page turn, does
        // not happen.
        throw;
    }
}

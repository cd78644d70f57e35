/*
 * Builds a form's layouts out of nested lists of items and later answers questions about the
 * controls in them. `EmLinha` and `EmColuna` pass each item to `ItemDeTela::entraEm`, which gives
 * a stretch factor to what can use spare room. A captioned control enters inside a
 * `CampoRotulado`, which hides and shows with it. `ControlesEmOrdem` walks the same tree to find
 * the focus order.
 */
#include "core/forms/Arranjo.h"

#include "core/forms/Controles.h"
#include "core/forms/Estilo.h"

#include <QEvent>
#include <QLineEdit>
#include <QScrollArea>
#include <QStackedWidget>

namespace {

constexpr int espaco = 10;

bool ocultadoDeProposito(const QWidget* controle)
{
    // A widget that has not been shown yet also answers true to isHidden(); the attribute tells
    // that someone hid it explicitly.
    return controle->isHidden() && controle->testAttribute(Qt::WA_WState_ExplicitShowHide);
}

class CampoRotulado : public QWidget {
public:
    CampoRotulado(const QString& texto, QWidget* controle)
        : rotulo(new TRotulo(texto))
        , controle(controle)
    {
        // The control may have been hidden before it got its caption, when no filter was there to
        // see it.
        if (ocultadoDeProposito(controle))
            hide();
        rotulo->setProperty("papel", "rotulo");
        auto* coluna = new QVBoxLayout(this);
        coluna->setContentsMargins({});
        coluna->setSpacing(3);
        coluna->addWidget(rotulo);
        coluna->addWidget(controle, 1);
        const bool alto = controle->sizePolicy().expandingDirections().testFlag(Qt::Vertical);
        const bool largo = controle->sizePolicy().expandingDirections().testFlag(Qt::Horizontal);
        // The field takes over the control's wish to grow; in a direction without one, it does not
        // grow past its size hint.
        setSizePolicy(largo ? QSizePolicy::Expanding : QSizePolicy::Maximum,
                      alto ? QSizePolicy::Expanding : QSizePolicy::Fixed);
        controle->installEventFilter(this);
    }

    QLabel* const rotulo;
    QWidget* const controle;

protected:
    bool eventFilter(QObject*, QEvent* evento) override
    {
        // These events come when the control itself is hidden or shown, not when its page or
        // window is. A show only undoes an earlier hide, so a field still waiting for its window
        // is left alone.
        if (evento->type() == QEvent::HideToParent)
            hide();
        else if (evento->type() == QEvent::ShowToParent && ocultadoDeProposito(this))
            show();
        return false;
    }
};

bool estica(const QLayout* arranjo, Qt::Orientation sentido);

/// Whether it has a use for spare room. Qt's own answer is always no until the control is in a window.
bool estica(const QWidget* controle, Qt::Orientation sentido)
{
    return controle->sizePolicy().expandingDirections().testFlag(sentido)
        || (controle->layout() && estica(controle->layout(), sentido));
}

// One item able to grow, at any depth, makes the whole layout count as growing. A stretch counts
// too, in its own direction.
bool estica(const QLayout* arranjo, Qt::Orientation sentido)
{
    for (int indice = 0; indice < arranjo->count(); ++indice) {
        QLayoutItem* item = arranjo->itemAt(indice);
        if (item->widget()       ? estica(item->widget(), sentido)
                : item->layout() ? estica(item->layout(), sentido)
                                 : item->expandingDirections().testFlag(sentido))
            return true;
    }
    return false;
}

QBoxLayout* enfileira(QBoxLayout::Direction direcao, ItensDeTela itens)
{
    auto* arranjo = new QBoxLayout(direcao);
    arranjo->setContentsMargins({});
    arranjo->setSpacing(espaco);
    for (const ItemDeTela& item : itens)
        item.entraEm(arranjo);
    return arranjo;
}

/// Beside an amount in large type the other entries take its height, so that all the captions line up.
void nivela(QBoxLayout* linha)
{
    QList<CampoRotulado*> campos;
    for (int indice = 0; indice < linha->count(); ++indice) {
        if (auto* campo = dynamic_cast<CampoRotulado*>(linha->itemAt(indice)->widget()))
            campos << campo;
    }
    const auto emDestaque = [](const CampoRotulado* campo) {
        return QStringList{"total", "destaque"}.contains(campo->controle->property("papel").toString());
    };
    // There is nothing to level with a single field or without a large amount, and a row that
    // already grows in height is left as it is.
    if (campos.size() < 2 || std::ranges::none_of(campos, emDestaque) || estica(linha, Qt::Vertical))
        return;
    for (CampoRotulado* campo : campos) {
        // `entraEm` aligned fields of fixed height to the bottom. With no alignment and a policy
        // that may grow, each fills the row's height and its caption rises to the top.
        linha->setAlignment(campo, {});
        for (QWidget* parte : QWidgetList{campo, campo->controle})
            parte->setSizePolicy(parte->sizePolicy().horizontalPolicy(), QSizePolicy::Minimum);
    }
}

void recolhe(QWidget* controle, QWidgetList& controles);

void recolhe(QLayout* arranjo, QWidgetList& controles)
{
    for (int indice = 0; indice < arranjo->count(); ++indice) {
        QLayoutItem* item = arranjo->itemAt(indice);
        if (item->widget())
            recolhe(item->widget(), controles);
        else if (item->layout())
            recolhe(item->layout(), controles);
    }
}

void recolhe(QWidget* controle, QWidgetList& controles)
{
    // Pages are walked in tab order, also those not in front.
    if (auto* abas = qobject_cast<QTabWidget*>(controle)) {
        for (int pagina = 0; pagina < abas->count(); ++pagina)
            recolhe(abas->widget(pagina), controles);
    } else if (auto* rolagem = qobject_cast<QScrollArea*>(controle); rolagem && rolagem->widget()) {
        recolhe(rolagem->widget(), controles);
    } else if (controle->focusPolicy() & Qt::TabFocus) {
        // A control that takes the focus is listed itself, and its insides are not searched.
        controles << controle;
    } else if (controle->layout()) {
        recolhe(controle->layout(), controles);
    } else {
        // Without a layout, the order is that of the child list.
        for (QWidget* filho : controle->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
            recolhe(filho, controles);
    }
}

} // namespace

ItemDeTela::ItemDeTela(QWidget* controle)
    : m_controle(controle)
{
}

ItemDeTela::ItemDeTela(QLayout* arranjo)
    : m_arranjo(arranjo)
{
}

ItemDeTela::ItemDeTela(const QString& rotulo, QWidget* controle, int largura)
{
    if (largura > 0) {
        // The width and policy are set before the wrapper is made, since `CampoRotulado` reads the
        // policy in its constructor.
        controle->setFixedWidth(LarguraDe(controle, largura));
        controle->setSizePolicy(QSizePolicy::Fixed, controle->sizePolicy().verticalPolicy());
    }
    m_controle = new CampoRotulado(rotulo, controle);
}

void ItemDeTela::entraEm(QBoxLayout* arranjo) const
{
    const bool emLinha = arranjo->direction() == QBoxLayout::LeftToRight;
    const Qt::Orientation sentido = emLinha ? Qt::Horizontal : Qt::Vertical;
    if (m_arranjo) {
        arranjo->addLayout(m_arranjo, estica(m_arranjo, sentido) ? 1 : 0);
    } else if (m_controle) {
        // In a row, a button or a box lines up with the entries beside it, not with their captions.
        const bool aoPe = emLinha && m_controle->sizePolicy().verticalPolicy() == QSizePolicy::Fixed;
        arranjo->addWidget(m_controle, estica(m_controle, sentido) ? 1 : 0, aoPe ? Qt::AlignBottom : Qt::Alignment());
    } else {
        // An item with neither control nor layout is a `folga`.
        arranjo->addStretch(1);
    }
    // Worked out again after each item: a column stays packed at the top until something in it can
    // grow in height.
    if (!emLinha)
        arranjo->setAlignment(estica(arranjo, sentido) ? Qt::Alignment() : Qt::AlignTop);
}

// The stretch at the end makes a row count as growing sideways, so inside another row it gets a
// factor of 1.
QBoxLayout* EmLinha(ItensDeTela itens)
{
    QBoxLayout* linha = enfileira(QBoxLayout::LeftToRight, itens);
    nivela(linha);
    // Takes the room that no visible item wants.
    linha->addStretch(0);
    return linha;
}

QBoxLayout* EmColuna(ItensDeTela itens)
{
    return enfileira(QBoxLayout::TopToBottom, itens);
}

QGroupBox* Quadro(const QString& titulo, ItensDeTela itens)
{
    auto* quadro = new QGroupBox(titulo);
    quadro->setLayout(EmColuna(itens));
    quadro->layout()->setContentsMargins(12, titulo.isEmpty() ? 10 : 36, 12, 12);
    return quadro;
}

QWidget* Bloco(ItensDeTela itens)
{
    auto* bloco = new QWidget;
    bloco->setLayout(EmColuna(itens));
    return bloco;
}

QWidget* AdicionaAba(QTabWidget* abas, const QString& titulo, ItensDeTela itens)
{
    QWidget* pagina = Bloco(itens);
    pagina->layout()->setContentsMargins(0, 12, 0, 0);
    // Keeps the focus off the tabs themselves; `recolhe` goes straight to their pages.
    abas->setFocusPolicy(Qt::NoFocus);
    abas->addTab(pagina, titulo);
    return pagina;
}

QLabel* RotuloDe(const QWidget* controle)
{
    const auto* campo = dynamic_cast<const CampoRotulado*>(controle->parentWidget());
    return campo ? campo->rotulo : nullptr;
}

QWidgetList ControlesEmOrdem(QWidget* raiz)
{
    QWidgetList controles;
    recolhe(raiz, controles);
    return controles;
}

bool EstaOculto(const QWidget* controle)
{
    for (; controle && !controle->isWindow(); controle = controle->parentWidget()) {
        // `QTabWidget` keeps its pages in a `QStackedWidget` and hides those not in front, so a
        // page is judged by its tab's visibility and other widgets by the explicit mark.
        const auto* paginas = qobject_cast<const QStackedWidget*>(controle->parentWidget());
        const auto* abas = paginas ? qobject_cast<const QTabWidget*>(paginas->parentWidget()) : nullptr;
        if (abas ? !abas->isTabVisible(abas->indexOf(controle)) : ocultadoDeProposito(controle))
            return true;
    }
    return false;
}

void Foca(QWidget* controle)
{
    // Goes up through all the parents, so that tabs within tabs each turn to the right page before
    // the focus is set.
    for (QWidget* pai = controle->parentWidget(); pai; pai = pai->parentWidget()) {
        auto* abas = qobject_cast<QTabWidget*>(pai);
        for (int pagina = 0; abas && pagina < abas->count(); ++pagina) {
            if (abas->widget(pagina)->isAncestorOf(controle))
                abas->setCurrentIndex(pagina);
        }
    }
    controle->setFocus();
    if (auto* edit = qobject_cast<QLineEdit*>(controle))
        edit->selectAll();
}

void AcessarEnabled(const QWidgetList& controles, bool habilitados)
{
    for (QWidget* controle : controles)
        controle->setEnabled(habilitados);
}

void AcessarVisible(const QWidgetList& controles, bool visiveis)
{
    // A captioned control takes its caption along, through the event filter of `CampoRotulado`.
    for (QWidget* controle : controles)
        controle->setVisible(visiveis);
}

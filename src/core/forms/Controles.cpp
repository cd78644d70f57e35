/*
 * Adapts Qt's basic widgets to forms driven by the keyboard, changing how they size, paint, take
 * focus and answer keys. Buttons and options double each ampersand, which Qt would otherwise turn
 * into a shortcut mark. Combo codes are read and selected through the same helper, so both
 * directions agree on what an item stands for. In the option group, clicks, arrows and digits all
 * end in one button group, whose signal moves the focus highlight.
 */
#include "core/forms/Controles.h"

#include "core/forms/Estilo.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QRadioButton>

namespace {

QString nomeDaTecla(QKeyCombination tecla)
{
    return tecla == Qt::Key_Return ? "Enter" : QKeySequence(tecla).toString(QKeySequence::PortableText);
}

QString codigoDoItem(const QComboBox* combo, int indice)
{
    // With no item selected the index is -1: the data is invalid and the text empty, so the code
    // is empty too.
    const QVariant dado = combo->itemData(indice);
    return dado.isValid() ? dado.toString() : combo->itemText(indice).left(1);
}

} // namespace

TRotulo::TRotulo(const QString& texto)
{
    setTextFormat(Qt::PlainText);
    setText(texto);
}

TVisor::TVisor(Qt::Alignment alinhamento)
{
    setProperty("visor", true);
    setAlignment(alinhamento | Qt::AlignVCenter);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

QSize TVisor::sizeHint() const
{
    return {LarguraDe(this, 20), TRotulo::sizeHint().height()};
}

QSize TVisor::minimumSizeHint() const
{
    return {LarguraDe(this, 3), TRotulo::sizeHint().height()};
}

void TVisor::paintEvent(QPaintEvent* evento)
{
    const int recuo = fontMetrics().horizontalAdvance(u'x') / 2;
    const QRect area = contentsRect().adjusted(recuo, 0, 0, 0);
    // A name ends with its size, but the two ends of several amounts would pass for one.
    const bool valores = alignment().testFlag(Qt::AlignRight) || property("papel") == "valores";
    const QString cortado = fontMetrics().elidedText(text(), valores ? Qt::ElideRight : Qt::ElideMiddle, area.width());
    // Text that fits is left to QLabel, which respects the alignment. Cut text fills the width, so
    // it is simply drawn from the left.
    if (cortado == text())
        return TRotulo::paintEvent(evento);
    QPainter pintor(this);
    drawFrame(&pintor);
    pintor.drawText(area, Qt::AlignVCenter, cortado);
}

TBotao::TBotao(const QString& rotulo, QKeyCombination tecla)
    : m_tecla(tecla)
{
    setAutoDefault(false);
    // A click leaves the cursor where it was, as the button's key does.
    setFocusPolicy(Qt::TabFocus);
    SetRotulo(rotulo);
}

void TBotao::SetRotulo(const QString& rotulo)
{
    // Without a key the prefix is empty, and any label starts with it. With F7, both "Confirmar"
    // and "F7 - Confirmar" give "F7 - Confirmar", so a label that already has its key does not get
    // it twice.
    const QString prefixo = m_tecla.key() == Qt::Key_unknown ? QString() : nomeDaTecla(m_tecla) + " - ";
    setText(QString(rotulo.startsWith(prefixo) ? rotulo : prefixo + rotulo).replace("&", "&&"));
}

QKeyCombination TBotao::teclaDoNome(const QString& nome)
{
    static const QRegularExpression forma("^btn(?:(F[0-9]+)|Ctrl(F[0-9]+|[A-Z]))$");
    if (nome == "btnPrint")
        return Qt::CTRL | Qt::Key_P;
    const auto partes = forma.match(nome);
    if (!partes.hasMatch())
        return {};
    // "btnF7" fills the first group and "btnCtrlF3" the second, which becomes "Ctrl+F3". Portable
    // text is read alike in every system language.
    const QString tecla = partes.hasCaptured(1) ? partes.captured(1) : "Ctrl+" + partes.captured(2);
    return QKeySequence(tecla, QKeySequence::PortableText)[0];
}

TCombo::TCombo(const QStringList& itens)
{
    // Leaves out the wheel focus that a combo has by default, so scrolling over it does not pull
    // the cursor out of another field.
    setFocusPolicy(Qt::StrongFocus);
    setMaxVisibleItems(16);
    addItems(itens);
}

int ComboBoxLocate(QComboBox* combo, const QString& texto)
{
    // Neither search minds case. The whole text goes first, so that an item "A" wins over an
    // earlier "Ativo"; an empty text skips the second search, as every item begins with it.
    int indice = combo->findText(texto, Qt::MatchFixedString);
    if (indice < 0 && !texto.isEmpty())
        indice = combo->findText(texto, Qt::MatchStartsWith);
    combo->setCurrentIndex(indice);
    return indice;
}

QString CodigoDoCombo(const QComboBox* combo)
{
    return codigoDoItem(combo, combo->currentIndex());
}

void SetCodigoDoCombo(QComboBox* combo, const QString& codigo)
{
    for (int indice = 0; indice < combo->count(); ++indice) {
        if (codigoDoItem(combo, indice) == codigo)
            return combo->setCurrentIndex(indice);
    }
    // Catches a code that is really the item's text: "Ativo" is not the code "A", but it still
    // finds its item here.
    ComboBoxLocate(combo, codigo);
}

TGrupoOpcoes::TGrupoOpcoes(const Opcoes& opcoes)
{
    setFocusPolicy(Qt::StrongFocus);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    auto* grade = new QGridLayout(this);
    grade->setContentsMargins({});
    grade->setSpacing(2);
    for (int indice = 0; indice < opcoes.itens.size(); ++indice) {
        auto* botao = new QRadioButton(QString(opcoes.itens[indice]).replace("&", "&&"));
        // The group itself holds the focus, so keys reach its `keyPressEvent` and not a radio
        // button's.
        botao->setFocusPolicy(Qt::NoFocus);
        // The id is the place in the list, which lets `indice`, `SetIndice` and the arrow steps
        // use the same number.
        botoes.addButton(botao, indice);
        grade->addWidget(botao, indice / opcoes.colunas, indice % opcoes.colunas);
    }
    connect(&botoes, &QButtonGroup::idToggled, this, &TGrupoOpcoes::realca);
    SetIndice(0);
}

void TGrupoOpcoes::SetIndice(int indice)
{
    if (QAbstractButton* botao = botoes.button(indice)) {
        botao->setChecked(true);
    } else if (indice == nenhuma && botoes.checkedButton()) {
        // An exclusive group refuses to uncheck its chosen button, so the rule is lifted just for
        // that.
        botoes.setExclusive(false);
        botoes.checkedButton()->setChecked(false);
        botoes.setExclusive(true);
    }
}

int TGrupoOpcoes::opcaoDoDigito(int digito) const
{
    int opcao = nenhuma;
    for (QAbstractButton* botao : botoes.buttons()) {
        const qsizetype ponto = botao->text().indexOf(u'.');
        bool numerada = false;
        const int numero = botao->text().left(ponto).toInt(&numerada);
        // The accounts 1.01 and 1.02 are no numbered options.
        if (ponto <= 0 || !numerada || (numero == digito && opcao != nenhuma))
            return digito - 1;
        if (numero == digito)
            opcao = botoes.id(botao);
    }
    // When all are numbered and none has this digit, the answer is `nenhuma`. The early return
    // goes by place instead: 2 gives index 1, and 0 gives -1, again `nenhuma`.
    return opcao;
}

void TGrupoOpcoes::keyPressEvent(QKeyEvent* tecla)
{
    // Does not test that the button exists, so `button(opcao)` must be checked before each call.
    const auto disponivel = [this](int opcao) {
        return botoes.button(opcao)->isEnabled() && !botoes.button(opcao)->isHidden();
    };
    const int codigo = tecla->key();
    const int passo = codigo == Qt::Key_Down || codigo == Qt::Key_Right ? 1
        : codigo == Qt::Key_Up || codigo == Qt::Key_Left                ? -1
                                                                        : 0;
    const bool digito = codigo >= Qt::Key_0 && codigo <= Qt::Key_9;
    int opcao = digito ? opcaoDoDigito(codigo - Qt::Key_0) : passo == 0 ? nenhuma : indice() + passo;
    // Arrows step over disabled or hidden options. Past either end the choice stays and the arrow
    // is still consumed, while a digit without an option goes on to the base class.
    while (passo != 0 && opcao >= 0 && botoes.button(opcao) && !disponivel(opcao))
        opcao += passo;
    if (opcao >= 0 && botoes.button(opcao) && disponivel(opcao))
        SetIndice(opcao);
    else if (passo == 0)
        QWidget::keyPressEvent(tecla);
}

void TGrupoOpcoes::realca()
{
    for (QAbstractButton* botao : botoes.buttons())
        DefineEstado(botao, "emFoco", hasFocus() && botao->isChecked());
}

TEditMemo::TEditMemo(const Opcoes& opcoes)
    : m_opcoes(opcoes)
{
    setTabChangesFocus(true);
    if (opcoes.maximo > 0)
        connect(this, &QPlainTextEdit::textChanged, this, &TEditMemo::cortaExcesso);
}

QSize TEditMemo::minimumSizeHint() const
{
    return {LarguraDe(this, 20), fontMetrics().lineSpacing() * m_opcoes.linhas + 22};
}

void TEditMemo::cortaExcesso()
{
    // Qt counts the closing paragraph mark as a character, hence the 1. With a limit of 10 and 12
    // characters typed, the 2 before the cursor go.
    const int excesso = document()->characterCount() - 1 - m_opcoes.maximo;
    if (excesso <= 0)
        return;
    // What goes is the end of what was just typed or pasted.
    QTextCursor cursor = textCursor();
    if (cursor.position() < excesso)
        cursor.movePosition(QTextCursor::End);
    cursor.setPosition(cursor.position() - excesso, QTextCursor::KeepAnchor);
    // This fires `textChanged` again; the nested call finds no excess and returns.
    cursor.removeSelectedText();
}

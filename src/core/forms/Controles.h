#pragma once

#include <QButtonGroup>
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>

/// That key, with no modifier.
constexpr bool operator==(QKeyCombination combinacao, Qt::Key tecla)
{
    return combinacao == QKeyCombination(tecla);
}

/// A caption. Its text is never read as markup, whoever wrote it.
class TRotulo : public QLabel {
public:
    explicit TRotulo(const QString& texto = {});
};

/// A value that the operator only reads, such as the name beside a code.
class TVisor : public TRotulo {
public:
    explicit TVisor(Qt::Alignment alinhamento = Qt::AlignLeft);

    /// A long text is cut rather than widening the form.
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* evento) override;
};

/// A button that shows its key: "F7 - Confirmar".
class TBotao : public QPushButton {
public:
    TBotao(const QString& rotulo, QKeyCombination tecla);

    void SetRotulo(const QString& rotulo);
    QKeyCombination tecla() const { return m_tecla; }

    /// The key that a name such as "btnF7", "btnCtrlF3", "btnCtrlA" or "btnPrint" stands for; unknown for any other.
    static QKeyCombination teclaDoNome(const QString& nome);

private:
    QKeyCombination m_tecla;
};

/// A drop-down list, standing on its first item.
class TCombo : public QComboBox {
public:
    using Opcoes = QStringList;
    explicit TCombo(const QStringList& itens = {});
};

/// Selects the item equal to the text, else the first that begins with it, else none. Answers its index, or -1.
int ComboBoxLocate(QComboBox* combo, const QString& texto);

/// What the chosen item stands for: its data when it was added with any, else its first character ("A" of "Ativo").
QString CodigoDoCombo(const QComboBox* combo);
/// Selects the item that stands for the code, or none.
void SetCodigoDoCombo(QComboBox* combo, const QString& codigo);

struct OpcoesGrupo {
    QStringList itens;
    int colunas = 1;
};

/// Radio buttons, standing on the first. They are one stop for Tab and Enter; arrows and digits choose among them.
class TGrupoOpcoes : public QWidget {
public:
    using Opcoes = OpcoesGrupo;
    static constexpr int nenhuma = -1; ///< The index that makes the operator choose.
    explicit TGrupoOpcoes(const Opcoes& opcoes);

    int indice() const { return botoes.checkedId(); }
    void SetIndice(int indice);

    QButtonGroup botoes;

protected:
    void keyPressEvent(QKeyEvent* tecla) override;
    void focusInEvent(QFocusEvent*) override { realca(); }
    void focusOutEvent(QFocusEvent*) override { realca(); }

private:
    /// The one that has this number, such as "4.A PRAZO" or, where not all have one, the one at that place.
    int opcaoDoDigito(int digito) const;
    void realca();
};

struct OpcoesMemo {
    int linhas = 4; ///< The least it shows.
    int maximo = 0; ///< In characters; 0 for no limit.
};

/// A text of several lines. Enter breaks the line and Tab leaves.
class TEditMemo : public QPlainTextEdit {
public:
    using Opcoes = OpcoesMemo;
    explicit TEditMemo(const Opcoes& opcoes = {});

    QSize sizeHint() const override { return minimumSizeHint(); }
    QSize minimumSizeHint() const override;

private:
    void cortaExcesso();

    Opcoes m_opcoes;
};

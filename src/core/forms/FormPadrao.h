#pragma once

#include "core/Operador.h"
#include "core/forms/Arranjo.h"
#include "core/forms/Controles.h"
#include "core/forms/Edits.h"
#include "core/forms/Estilo.h"
#include "core/forms/Valores.h"

#include <QCheckBox>
#include <QDialog>
#include <QPointer>

/// A control that may not be left empty. Without a name, its caption names it.
struct CampoExigido {
    CampoExigido(QWidget* controle, QString nome = {})
        : controle(controle)
        , nome(std::move(nome))
    {
    }

    QWidget* controle;
    QString nome;
};

/// The base of every screen: a title, a body and a bar of buttons. Esc closes, Enter moves to the next field, each
/// button answers its key, and a failure in any handler is shown and ends only that handler. See docs/screens.md.
class TFormPadrao : public QDialog {
public:
    using Acao = std::function<void()>;

    /// The title heads the form and names its window; with none there is no heading.
    explicit TFormPadrao(const QString& titulo = {}, const QString& subtitulo = {});
    ~TFormPadrao() override;

    /// Shows the form until it closes; true when it ended by `conclui`.
    bool exibe() { return exec() == Accepted; }
    /// Ends the form with its work done.
    void conclui() { done(Accepted); }
    /// Gives the form up, as Esc does, if `FormCloseQuery` lets it.
    void fecha() { reject(); }

    /// Such as "TFormRegCliente".
    QString nomeDaClasse() const;

    int exec() override;
    void reject() override;
    void done(int resultado) override;
    void setVisible(bool visivel) override;

protected:
    /// Just before the form appears. A failure here keeps it from opening and goes on to the caller of `exibe`.
    virtual void FormShow() {}
    /// Once it is on the screen.
    virtual void FormActivate() {}
    virtual bool FormCloseQuery() { return true; }
    /// As it closes, confirmed or not.
    virtual void FormClose() {}
    /// Sees each key before the control does, and answers whether it took it. Both Enter keys come as `Key_Return`.
    virtual bool FormKeyDown(QKeyCombination tecla);

    /// For the base forms, whose own start must follow the concrete form's `FormShow`.
    virtual void aposFormShow() {}
    /// Where Enter goes from a field that was accepted.
    virtual void passaAoProximoCampo() { focusNextChild(); }

    // Building

    /// A control of this form, under the name by which tests and `PreencheFormulario` find it.
    template <class T, class... Argumentos>
    T* cria(const QString& nome, Argumentos&&... argumentos)
    {
        return adota(nome, new T(std::forward<Argumentos>(argumentos)...));
    }
    template <class T>
    T* cria(const QString& nome, typename T::Opcoes&& opcoes)
    {
        return adota(nome, new T(opcoes));
    }

    /// Adds to the body, one item under the other.
    void monta(ItensDeTela itens);
    void SetTitulo(const QString& titulo, const QString& subtitulo = {});
    /// The size it opens with, as far as the screen allows. Without one it is as small as its contents.
    void SetTamanho(int largura, int altura);

    /// A button for the body. Its key is the given one, or else comes from its name: "btnF3", "btnCtrlA", "btnPrint".
    TBotao* criaBotao(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla = {});
    /// A button on the left of the bar.
    TBotao* botao(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla = {});
    /// A button on the right of the bar, among those that end the form.
    TBotao* botaoDeSaida(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla = {});
    /// The one that confirms. A field still being typed is checked first, as if the operator had left it.
    TBotao* botaoPrincipal(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla = {});
    /// The one that Esc stands for.
    TBotao* botaoFechar(const QString& nome = "btnFechar", const QString& rotulo = "Fechar");

    // Handlers

    /// When the operator moves on from the control with Enter or Tab, or leaves it any other way after typing in it.
    /// A failure keeps the focus there; a handler that moves the focus has the last word.
    void aoSair(QWidget* controle, Acao acao);
    void aoEntrar(QWidget* controle, Acao acao);
    /// When the control's value, a grid's current row or the page in front changes, whoever changed it.
    void aoMudar(QWidget* controle, Acao acao);
    /// A key while the focus is in the control, instead of what the key would do.
    void aoTeclar(QWidget* controle, QKeyCombination tecla, Acao acao);
    /// A key anywhere in the form.
    void aoTeclar(QKeyCombination tecla, Acao acao) { aoTeclar(this, tecla, std::move(acao)); }
    /// Enter or a double click on a row of a grid.
    void aoEscolher(QAbstractItemView* grade, Acao acao);
    /// Any other signal.
    template <class Emissor, class Sinal>
    void aoSinal(Emissor* emissor, Sinal sinal, Acao acao)
    {
        connect(emissor, sinal, &m_ouvinte, [acao = std::move(acao)] { Protege(acao); });
    }

    // Fields

    /// Stops at the first visible control that is empty, with a warning and a silent abort.
    void VerificaEdits(std::initializer_list<CampoExigido> campos);
    /// Frames and focuses the control, warns, and aborts silently.
    [[noreturn]] void recusa(QWidget* controle, const QString& mensagem);
    /// The controls whose name begins with "edt".
    QWidgetList edits() const;
    void LimparCampos();
    /// Fills each control named "edt" + a column of the row.
    void PreencheFormulario(const Linha& linha);
    bool VerificaFoco(const QWidgetList& controles) const;
    /// Focuses the first entry.
    void FocusPrin();
    /// The controls of the body that the operator can reach now, on whichever page, in order.
    QWidgetList entradas() const;
    /// What Enter does: checks the focused field and moves on.
    void mudaDeCampo();
    /// Brings the next (1) or previous (-1) page to the front; false when the form has no tabs.
    bool viraPagina(int passo);
    /// Checks the field being typed, as if the operator had left it.
    void validaCampoEmEdicao();

    /// Writes the line above the buttons; an empty text takes it away.
    void Status(const QString& texto);
    /// What that line says while the cursor is in the control. Then what stood there comes back, unless something else
    /// was written meanwhile. The text is asked for as the cursor arrives; an empty one says nothing.
    void dica(QWidget* controle, std::function<QString()> texto);
    void dica(QWidget* controle, const QString& texto);

    bool eventFilter(QObject* alvo, QEvent* evento) override;
    void keyPressEvent(QKeyEvent* tecla) override { tecla->ignore(); }

    QLabel* const lblTitle1 = cria<TRotulo>("lblTitle1");
    QLabel* const lblTitle2 = cria<TRotulo>("lblTitle2");
    QFrame* const pnlTitulo = cria<QFrame>("pnlTitulo");
    QFrame* const pnlCorpo = cria<QFrame>("pnlCorpo");
    QFrame* const pnlRodape = cria<QFrame>("pnlRodape");
    QLabel* const BarraStatus = cria<TRotulo>("BarraStatus");

private:
    struct Atalho {
        QPointer<QWidget> controle;
        QKeyCombination tecla;
        Acao acao;
    };

    template <class T>
    T* adota(const QString& nome, T* controle)
    {
        controle->setParent(this);
        controle->setObjectName(nome);
        return controle;
    }

    void prepara();
    void ordenaFoco();
    bool trataTecla(const QKeyEvent& evento);
    bool executaAtalho(QKeyCombination tecla);
    bool acionaBotao(QKeyCombination tecla);
    bool trataEnter();
    bool trataTab(bool adiante);
    bool podeSeguir(bool mesmoSemEdicao);
    bool viraAposConferir(QTabBar* abas, const QEvent& clique);
    void focoChegou(QWidget* controle, Qt::FocusReason motivo);
    void trocaDica(const QWidget* controle);
    void sai(QWidget* controle);

    QBoxLayout* m_botoes = EmColuna({});
    QBoxLayout* m_saidas = new QHBoxLayout;
    std::multimap<const QWidget*, Acao> m_aoSair;
    std::multimap<const QWidget*, Acao> m_aoEntrar;
    std::vector<Atalho> m_atalhos;
    std::map<const QWidget*, std::function<QString()>> m_dicas;
    QString m_dicaNaTela;
    QString m_statusSemDica;
    QPointer<QWidget> m_focado;
    bool m_preparado = false;
    /// Goes before the controls do, so that no handler runs on a form being destroyed.
    QObject m_ouvinte;
};

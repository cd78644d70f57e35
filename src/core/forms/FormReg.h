#pragma once

#include "core/FichaDeCadastro.h"
#include "core/forms/BuscasLigadas.h"

enum class ModoDoCadastro { Consulta, Inclusao, Edicao };

/// The base of the registry forms. A control named "edt" + a column of the table shows that column and is saved to it.
class TFormReg : public TFormPadrao {
public:
    /// Code 0 browses the table. With -1 it opens on a new record and with any other on that record, being edited;
    /// it then closes at the first save or cancel.
    TFormReg(const QString& titulo, const TabelaDeDados& tabela, int codigo = 0);

    /// The key of the last record saved or deleted here; 0 for none.
    int getUltValorChavePri() const { return m_ultimaChave; }

protected:
    // The hooks, in the order they run. A failure in one ends the operation.

    /// After the controls were filled from a record, or cleared for want of one.
    virtual void cliDtSetAfterScroll() {}

    virtual void ProcBeforeIns() {}
    /// The controls are clear and enabled: the place for a new record's defaults.
    virtual void ProcIns() {}
    virtual void ProcBeforeEdit() {}
    virtual void ProcAfterEdit() {}

    /// Before the question that confirms a save.
    virtual void ProcAoIniciarF7() {}
    /// Then asks whether to save.
    virtual bool confirmaF7();
    /// Before the controls are copied to the `ficha`.
    virtual void ProcSetValueFields() {}
    /// Inside the transaction, with the `ficha` filled and numbered: last checks, and columns that have no control.
    virtual void ProcBeforePost() {}
    /// Inside the transaction, with the record written: the rows that belong to it.
    virtual void ProcGravaFilhos() {}
    /// Back in browse mode, after a save in that mode, or after a cancel with `Consulta`.
    virtual void ProcAfterPost(ModoDoCadastro) {}

    /// Inside the transaction, with the record deleted.
    virtual void ProcAfterDelete(int /*codigo*/) {}

    /// Enables the entries and the buttons as the mode asks. Override it to keep some disabled.
    virtual void AtualizarFuncoes();

    virtual void mF2Click(); ///< Search.
    virtual void mF3Click(); ///< Delete.
    virtual void mF4Click(); ///< Edit.
    virtual void mF5Click(); ///< Insert.
    virtual void mF6Click(); ///< Cancel.
    virtual void mF7Click(); ///< Save.

    /// Whether anything on the screen was changed, which F6 and Esc then ask about. Add what no column's control shows.
    virtual bool alterado() const { return valoresNaTela() != m_valoresIniciais; }

    bool FormCloseQuery() override;
    bool FormKeyDown(QKeyCombination tecla) override;
    void passaAoProximoCampo() override;

    ModoDoCadastro modo() const;
    bool editando() const { return m_ficha.has_value(); }
    /// The stored record on the screen; none for a new one or an empty table.
    const std::optional<Linha>& registro() const { return m_registro; }
    /// Its key; that of a new record from `ProcBeforePost` on; else 0.
    int codigoAtual() const;
    /// The record being entered or changed.
    FichaDeCadastro& ficha() { return m_ficha.value(); }

    /// Shows that record; false when there is none.
    bool localiza(int codigo);
    /// Reads the record again.
    void btnRefreshClick();
    /// Keeps browsing and searching to the rows that meet the condition.
    void SetFiltro(const Sql& filtro) { m_filtro = filtro; }

    /// `SQL_Browser`, only while editing. The code 0 stands for none, and opens no list.
    std::optional<Linha> reg_Browser(const TabelaDeDados& tabela, const DestinosDeBusca& destinos,
                                     const OpcoesDeBusca& opcoes = {});
    /// Makes a code look itself up: by `reg_Browser` as the operator leaves it, and silently when a record is shown.
    void ligaBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos, const OpcoesDeBusca& opcoes = {});

    TBotao* const bF2 = botao(
        "bF2", "Pesquisar", [this] { mF2Click(); }, Qt::Key_F2);
    TBotao* const bF3 = botao(
        "bF3", "Excluir", [this] { mF3Click(); }, Qt::Key_F3);
    TBotao* const bF4 = botao(
        "bF4", "Editar", [this] { mF4Click(); }, Qt::Key_F4);
    TBotao* const bF5 = botao(
        "bF5", "Incluir", [this] { mF5Click(); }, Qt::Key_F5);
    TBotao* const mRegLog = botao(
        "mRegLog", "Histórico", [this] { mostraLog(); }, Qt::Key_F11);
    TBotao* const bF7 = botaoPrincipal(
        "bF7", "Salvar", [this] { mF7Click(); }, Qt::Key_F7);
    TBotao* const bF6 = botaoDeSaida(
        "bF6", "Cancelar", [this] { mF6Click(); }, Qt::Key_F6);
    TBotao* const btnFechar = botaoFechar();
    QWidget* const pnlNavigator = cria<QWidget>("pnlNavigator");

private:
    void aposFormShow() final;
    void montaNavegador();
    void preparaCampos();
    bool navega(PassoNoCadastro passo);
    void exibeRegistro(std::optional<Linha> linha);
    void mostraZeros();
    void mostraLog();
    QMap<QString, QWidget*> camposGravaveis() const;
    QMap<QString, QString> valoresNaTela() const;
    void copiaCampos();
    void grava();
    void encerraEdicao(int codigo, ModoDoCadastro gravado);

    const TabelaDeDados m_tabela;
    Sql m_filtro;
    const int m_codigoInicial;
    int m_ultimaChave = 0;
    int m_ultimoExibido = 0;
    std::optional<Linha> m_registro;
    std::optional<FichaDeCadastro> m_ficha;
    QMap<QString, ColunaDeCadastro> m_colunas;
    QMap<QString, QString> m_valoresIniciais;
    std::vector<BuscaLigada> m_buscas;
};

/// What the last columns of a change log are called.
struct RotulosDoLog {
    QString campo = "Campo";
    QString anterior = "Valor anterior";
    QString atual = "Valor atual";
};

/// The change log of one record.
class TFormRegLogCad : public TFormPadrao {
public:
    TFormRegLogCad(const QString& tabela, int codigo, const RotulosDoLog& rotulos = {});
};

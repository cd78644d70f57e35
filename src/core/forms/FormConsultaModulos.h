#pragma once

#include "core/forms/GradeConsulta.h"
#include "core/forms/PosicaoCamposGrid.h"

/// The base of the query screens: filters above, the rows found below. While there are rows the filters are locked,
/// and Esc goes back to them.
class TFormConsultaModulos : public TFormPadrao {
public:
    /// The table, when given, says what the codes in the result mean and which colour rules apply.
    explicit TFormConsultaModulos(const QString& titulo, const QString& tabela = {});

protected:
    /// Checks the filters and calls `ConsultaSQL`.
    virtual void btnPesquisarClick() = 0;
    /// Back at the filters, before the rows are dropped.
    virtual void novo() {}
    /// Changes the usual labels, widths, formats or visibility of the result's columns.
    virtual void descreveCampos(DescricoesDeCampos&) {}
    /// After each reading of the rows, for totals.
    virtual void tQryAfterOpen() {}
    /// Previews the visible columns under `tituloRelatorio`, adding up `camposTotalizados`.
    virtual void btnPrintClick();
    /// What a search without rows says.
    virtual QString semRegistros() const { return "Registro não encontrado."; }
    /// Whether a row stays listed, but is added up apart from those that stand.
    virtual bool cancelada(const Linha&) const { return false; }
    bool FormCloseQuery() override;

    /// Lays the filters out, one item under the other, beside the search button.
    void montaFiltros(ItensDeTela itens);
    /// A button that works on the current row, and is available only while there is one.
    TBotao* botaoDaLinha(const QString& nome, const QString& rotulo, std::function<void(const Linha&)> acao,
                         QKeyCombination tecla = {});
    /// Moves a button from the bar, which has room for two rows of keys, to the title.
    void poeNoTitulo(TBotao* botao);

    /// Shows the rows and locks the filters; with no rows it warns and aborts silently.
    void ConsultaSQL(const Sql& consulta);
    /// The same for rows that a rule reads. It is called again at each refresh.
    void ConsultaSQL(std::function<Resultado()> consulta);
    /// Reads the rows again and returns to the one with the same value in that column, or else in the first.
    void refreshInterno(const QString& chave = {});
    /// Drops the rows and unlocks the filters.
    void voltaAosFiltros();
    bool exibindoResultado() const { return !pnlTop->isEnabled(); }
    /// Shows what that column adds up to, with the cancelled ones apart.
    void mostraTotalDe(const QString& coluna, const QString& ressalva = {});
    /// The rows as they are printed.
    Listagem listagemImpressa() const;

    /// Stops offering the filters of the last search.
    void DesativarUltDados() { btnUltDados->hide(); }

    QString tituloRelatorio;
    QStringList camposTotalizados;
    QStringList camposAgrupados;

    QGroupBox* const pnlTop = cria<QGroupBox>("pnlTop");
    TGradeConsulta* const dbGrid = cria<TGradeConsulta>("dbGrid");
    /// Saved under the form's class name unless given another id.
    tPosicaoCamposGrid posicaoCampos{dbGrid, {}};
    TBotao* const btnPesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { pesquisa(); }, Qt::CTRL | Qt::Key_F);

private:
    void aposFormShow() final;
    TBotao* botaoDoTitulo(const QString& nome, const QString& rotulo, Acao acao, QKeyCombination tecla);
    void pesquisa();
    void mostra(const Resultado& resultado);
    void atualizaBotoes();

    QString m_tabela;
    std::function<Resultado()> m_consulta;
    QWidgetList m_botoesDoResultado;
    QBoxLayout* m_filtros = EmColuna({});
    TBotao* btnUltDados;
};

/*
 * Declares a window that searches for products, lists them in a grid where they can be selected,
 * and applies one set of changes to the selection. boxOp offers the kinds of search and
 * btnPesquisar starts one, while the fields that follow the grid hold the new values. The widgets
 * are made by member initialisers, in the order of their declaration and before the constructor
 * body runs, so that order is part of how the window is built.
 */
#pragma once

#include "core/Tabelas.h"
#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "products/precos/Reajuste.h"

/// Changes the prices, costs, taxes and classification of many products at once.
class TFormEstPrecificacaoManual : public TFormConfRelat2 {
public:
    /// Given a product, it starts by choosing those that get that one's commissions by discount.
    explicit TFormEstPrecificacaoManual(int origemDasComissoes = 0);

private:
    /// The items of `boxOp`.
    enum Busca { PorDescricao, PorConsulta, DeAcabados };

    void FormShow() override { Novo(); }
    bool FormCloseQuery() override;
    void btnOkClick() override;
    void ProcessarRelat() override;

    TAlignEdit* criaCodigo(const QString& nome, int digitos);
    QWidget* comNome(TAlignEdit* edit, const QString& nome, const TabelaDeDados& tabela, const QString& coluna = "nome",
                     const Sql& filtro = {});
    QWidget* quadroDeParametros();
    void ligaSelecao();
    void defineColunas();

    // The position in the list is the enumerator: item 1, "Consulta", becomes PorConsulta. Adding
    // or moving an item of boxOp therefore means the same change in Busca.
    Busca busca() const { return Busca(boxOp->currentIndex()); }
    void Novo();
    void boxAplicClick();
    void btnPesquisarClick();
    QList<ProdutoListado> procura();
    void btnF6Click();
    void selecionaTodos(bool selecionar);

    Reajuste parametros() const;
    qsizetype quantosSelecionados() const;
    /// What F7 does to the selected products, in a few words; empty when it would change none.
    QString mudancas() const;
    QList<ProdutoListado> selecionados() const;
    /// Answers what to add to the report of its success.
    QString aplicarParametros();
    QString aplicarAosAcabados();
    void aplicarComissaoPorDesc();

    // Zero, the constructor's default, stands for no product given.
    int m_origemDasComissoes;
    bool m_todosSelecionados = false;
    // Stays ahead of the edits and of Panel1: their initialisers call member functions, and a
    // member declared after them would not be constructed yet.
    QList<std::pair<TAlignEdit*, TVisor*>> m_codigos;

    TCombo* boxOp = cria<TCombo>("boxOp", {"Descrição", "Consulta", "Produto Acabado"});
    TAlignEdit* edtNome = cria<TAlignEdit>("edtNome", {.maiusculas = true});
    TBotao* btnPesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::Key_F2);
    tGrade<ProdutoListado>* grid = cria<tGrade<ProdutoListado>>("grid");

    TCombo* boxAplic = cria<TCombo>("boxAplic", {"Valor (em Moeda)", "Percentual sobre o Valor"});
    // Cost and sale accept negative numbers, unlike the margin and the commission, which do not
    // ask for it.
    TEditNum* edtCusto = cria<TEditNum>("edtCusto", {.negativo = true});
    TEditNum* edtVenda = cria<TEditNum>("edtVenda", {.negativo = true});
    TEditNum* edtLucro = cria<TEditNum>("edtLucro", {.percentual = true, .maximo = 99'999});
    QCheckBox* boxRecalcVenda = cria<QCheckBox>("boxRecalcVenda", "Recalcular venda com Custo sobre Lucro.");
    TCombo* edtCST = cria<TCombo>("edtCST");
    TAlignEdit* edtAliq = criaCodigo("edtAliq", 3);
    TAlignEdit* edtPisCof = criaCodigo("edtPisCof", 3);
    TAlignEdit* edtNCM = criaCodigo("edtNCM", digitosDoNcm);
    TAlignEdit* edtCodCest = criaCodigo("edtCodCest", digitosDoCest);
    TAlignEdit* edtSubgrupo = criaCodigo("edtSubgrupo", 6);
    TAlignEdit* edtSimilar = criaCodigo("edtSimilar", 6);
    TAlignEdit* edtArtigo = criaCodigo("edtArtigo", 6);
    TAlignEdit* edtLinha = criaCodigo("edtLinha", 6);
    TAlignEdit* edtColecao = criaCodigo("edtColecao", 6);
    TAlignEdit* edtFornecedor = criaCodigo("edtFornecedor", 6);
    TAlignEdit* edtFabricante = criaCodigo("edtFabricante", 6);
    TEditNum* edtComissao = cria<TEditNum>("edtComissao", {.percentual = true, .maximo = 999.99_rs});
    QCheckBox* boxInativa = cria<QCheckBox>("boxInativa", "Inativar.");
    TCombo* cbCesta = cria<TCombo>("cbCesta", {"Marcar como Cesta Básica", "Desmarcar como Cesta Básica", "Nenhuma"});
    QCheckBox* boxArquivo = cria<QCheckBox>("boxArquivo", "Enviar para Planilha de Solicitações");
    // Must remain the last widget, because quadroDeParametros() runs during construction and can
    // only use pointers that were initialised above it.
    QWidget* Panel1 = quadroDeParametros();
};

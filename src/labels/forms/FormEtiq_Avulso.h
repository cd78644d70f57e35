#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "labels/Selecao.h"
#include "stock/ProdutoAtual.h"

/// Builds a list of customers, suppliers or products, and prints their labels from a chosen place of a layout's sheet.
class TFormEtiq_Avulso : public TFormConfRelat2 {
public:
    explicit TFormEtiq_Avulso(ModoDeEtiquetas modo, const ItensDeEtiqueta& itens = {});
    explicit TFormEtiq_Avulso(const TelaEtiquetasDeLinhas& linhas);

private:
    void FormShow() override;
    void FormActivate() override;
    void ProcessarRelat() override;
    bool FormCloseQuery() override;

    bool deProdutos() const;
    void arranja();
    void ligaEventos();

    void edtCodigoExit();
    void edtUserExit();
    void btnIncluirClick();
    void btnPesquisarClick();
    void btnPeriodoClick();
    void btnIncluiDoctoClick();
    void btnF1Click();
    void btnF2Click();
    void btnF3Click();

    void incluiProduto(b_CheckCadEstoque produto, int quant);
    void inclui(const ItemDeEtiqueta& item);
    void lista(const ItensDeEtiqueta& achados);
    void mostraAchados(const ItensDeEtiqueta& itens);

    const ModoDeEtiquetas m_modo;
    b_CheckCadEstoque m_produto; ///< What the code field found.
    QDateTime m_momento;         ///< When the listed promotions apply; null for now.
    bool m_porImprimir = false;  ///< Whether the operator has typed or changed lines since the last printing.

    TCombo* boxEtiq = cria<TCombo>("boxEtiq");
    TAlignEdit* edtColuna = cria<TAlignEdit>("edtColuna", {.maximo = 2, .numerico = true});
    TAlignEdit* edtLinha = cria<TAlignEdit>("edtLinha", {.maximo = 2, .numerico = true});

    TAlignEdit* edtCodigo =
        cria<TAlignEdit>("edtCodigo", {.maximo = deProdutos() ? 40 : 6, .numerico = !deProdutos(), .codigo = true});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 0, .maximo = 999'999});
    TBotao* btnIncluir = criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); });
    TBotao* btnPesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::Key_F5);

    TEditDate* edtDt1 = cria<TEditDate>("edtDt1");
    TEditHora* edtHora1 = cria<TEditHora>("edtHora1");
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2");
    TEditHora* edtHora2 = cria<TEditHora>("edtHora2");
    TAlignEdit* edtUser = cria<TAlignEdit>("edtUser", {.maximo = 4, .numerico = true, .codigo = true});
    TVisor* edtUserNome = cria<TVisor>("edtUserNome");
    TBotao* btnPeriodo = criaBotao("btnPeriodo", "Incluir", [this] { btnPeriodoClick(); });

    TAlignEdit* edtDocto = cria<TAlignEdit>("edtDocto", {.maximo = 9, .numerico = true});
    TBotao* btnIncluiDocto = criaBotao("btnIncluiDocto", "Incluir", [this] { btnIncluiDoctoClick(); });

    tGrade<ItemDeEtiqueta>* grid = cria<tGrade<ItemDeEtiqueta>>("grid");
    TBotao* btnF1 = botao("btnF1", "Arq. Coletor Dados", [this] { btnF1Click(); });
    TBotao* btnF2 = botao("btnF2", "Alterar Quantidade", [this] { btnF2Click(); });
    TBotao* btnF3 = botao("btnF3", "Apagar", [this] { btnF3Click(); });
};

/*
 * Declares the screen that edits the list of materials of one product along with its yield and its
 * operating cost. `acessa` answers a `Composicao` and `abre` takes one, while `composicao` and
 * `material` build theirs from the form. The base class runs the flow and calls the overridden
 * hooks, among them the one that totals again after a deletion.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "movements/Composicao.h"
#include "stock/ProdutoAtual.h"

/// Keeps what a product is made of, what a batch of it yields and what the batch costs.
class TFormProducaoIndustrial : public TFormRegLancto<MaterialDaComposicao> {
public:
    /// With 0 the operator chooses the product.
    explicit TFormProducaoIndustrial(int produto = 0);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void ProcAfterNovo() override;
    // The cost depends on the lines that are left, so a deletion has to be followed by `totaliza`.
    void procAposExcluir() override { totaliza(); }
    void procSubProcesso() override;
    void processaF7() override;

    void exibeProduto(const b_CheckCadEstoque& produto);
    void btnAcessarClick();
    Composicao acessa();
    void abre(const Composicao& composicao);
    void SetAberta(bool aberta);
    void exibeMaterial(const b_CheckCadEstoque& material);
    void btnIncluirClick();
    void btnDesfazerProducaoClick();
    void totaliza();
    MaterialDaComposicao material() const;
    Composicao composicao() const;

    const int m_recebido;
    Composicao m_lida; ///< As it was opened.
    b_CheckCadEstoque m_produto;
    b_CheckCadEstoque m_material;

    // These initializers run in the order of declaration and before the constructor's body, which
    // can therefore count on the fields existing.
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo");
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TVisor* edtGradeProd = cria<TVisor>("edtGradeProd");
    TVisor* edtCorProd = cria<TVisor>("edtCorProd");
    TEditNum* edtRendimento = cria<TEditNum>("edtRendimento", {.decimais = 3});
    TVisor* edtCustoMat = cria<TVisor>("edtCustoMat", Qt::AlignRight);
    TEditNum* edtCustoOp = cria<TEditNum>("edtCustoOp", {.decimais = 3});
    TVisor* edtCustoTot = cria<TVisor>("edtCustoTot", Qt::AlignRight);
    TBotao* btnAcessar = criaBotao("btnAcessar", "Acessar", [this] { btnAcessarClick(); });

    // Unlike the fields, it starts null: nothing may use it before it is assigned.
    QWidget* pnlLanctoItem = nullptr;
    TAlignEdit* edtCodItem = cria<TAlignEdit>("edtCodItem");
    TVisor* edtNomeItem = cria<TVisor>("edtNomeItem");
    TVisor* edtUnItem = cria<TVisor>("edtUnItem");
    TEditNum* edtQuantItem = cria<TEditNum>("edtQuantItem", {.decimais = 3});
    TVisor* edtCustoItem = cria<TVisor>("edtCustoItem", Qt::AlignRight);
    TBotao* btnDesfazerProducao = botao(
        "btnDesfazerProducao", "Desfazer Produção", [this] { btnDesfazerProducaoClick(); }, Qt::Key_F4);
};

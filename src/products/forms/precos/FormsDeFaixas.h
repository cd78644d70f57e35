/*
 * Dialogs that edit a product's short tables, one of commission by discount and one of unit price
 * by quantity, on a shared base. The base holds the product and the add button, and each dialog
 * decides what adding a row means. They differ in where the rows as read are kept: the commission
 * dialog has its own list, while the price dialog leaves that to PrecosPorQuantidade.
 */
#pragma once

#include "core/forms/Grade.h"
#include "products/forms/precos/FormConfPreco.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "products/precos/ComissaoPorDesconto.h"
#include "products/precos/PrecosPorQuantidade.h"
#include "stock/Estoque.h"

/// The base of the dialogs that keep a short table of a product's.
class TFormFaixasDoProduto : public TFormConfPreco {
protected:
    TFormFaixasDoProduto(const QString& titulo, const QString& subtitulo, int produto);

    virtual void btnIncluirClick() = 0;
    /// Asks before a row is deleted; false when there is none.
    static bool confirmaExclusao(const GradeBase& grade);
    /// The product's code, name, unit and that price.
    QBoxLayout* identificacao(Currency venda);
    TVisor* visor(const QString& nome, const QString& texto, Qt::Alignment alinhamento = Qt::AlignRight);

    const tEstoque m_produto;
    TBotao* const btnIncluir;
};

class TFormRegEst_ComissaoPorDesconto : public TFormFaixasDoProduto {
public:
    explicit TFormRegEst_ComissaoPorDesconto(int produto);

private:
    void btnIncluirClick() override;
    void btnF3Click();
    void ProcessarRelat() override;

    // GravaComissoes takes the rows as read beside the edited ones and writes only the difference.
    FaixasDeComissao m_lidas;
    TEditNum* edtPercDesc = cria<TEditNum>("edtPercDesc", {.percentual = true, .maximo = 999.99_rs});
    TEditNum* edtPercComissao = cria<TEditNum>("edtPercComissao", {.percentual = true, .maximo = 999.99_rs});
    tGrade<FaixaDeComissao>* grid = cria<tGrade<FaixaDeComissao>>("grid");
    TBotao* btnAplicarOutros = nullptr;
};

class TFormRegEst_PrecoDiferenciado : public TFormFaixasDoProduto {
public:
    explicit TFormRegEst_PrecoDiferenciado(const TelaPrecosPorQuantidade& tela);

private:
    void FormActivate() override;
    void btnIncluirClick() override;
    void btnF3Click();
    QString alertaDoPreco() const override;
    void ProcessarRelat() override;
    void propoePreco();

    PrecosPorQuantidade m_precos;
    TEditNum* edtQuant = cria<TEditNum>("edtQuant");
    TEditNum* edtPrecoUn = cria<TEditNum>("edtPrecoUn");
    // Two decimals would lose money on large prices: from 3000.00 to 2000.00 is 33.3333%, and
    // 33.33% would give 2000.10.
    TEditNum* edtPercDesc = cria<TEditNum>("edtPercDesc", {.decimais = 4, .percentual = true});
    tGrade<FaixaDePreco>* grid = cria<tGrade<FaixaDePreco>>("grid");
    TRotulo* lblPromoc = cria<TRotulo>("lblPromoc");
};

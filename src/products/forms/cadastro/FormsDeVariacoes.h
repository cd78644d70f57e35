/*
 * These dialogs edit the lists that hang from one product: its size and colour combinations, its
 * kit components, and its sale situations with their prices. The product's code comes in through
 * the constructor and stays const, so an open dialog serves one product until it closes. A dialog
 * keeps its rows in a QList next to the controls that show and change them. The controls are
 * created by member initializers, which run in declaration order once the base form has been
 * built.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormRegLancto.h"
#include "products/cadastro/VariacoesDoProduto.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"

/// The sizes and colours that a product is stocked in.
class TFormRegEstoqueConfGradeCor : public TFormConfRelat2 {
public:
    explicit TFormRegEstoqueConfGradeCor(int produto);

private:
    bool jaLancada(const GradeCorDoProduto& combinacao);
    void btnIncluirClick();
    void btnF2Click();
    void btnF3Click();
    void btnF6Click();
    void ProcessarRelat() override;

    const int m_produto;
    QList<GradeCorDoProduto> m_lidas;
    TAlignEdit* edtGrade = cria<TAlignEdit>("edtGrade", {.maximo = 40, .maiusculas = true});
    TAlignEdit* edtCodGrade = cria<TAlignEdit>("edtCodGrade");
    TEditDigitos* edtCor = cria<TEditDigitos>("edtCor", 3);
    TVisor* edtNomeCor = cria<TVisor>("edtNomeCor");
    // The lambda runs on a click and not here, so it may name a method of a form that is still
    // being constructed.
    TBotao* btnIncluir = criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); });
    tGrade<GradeCorDoProduto>* grid = cria<tGrade<GradeCorDoProduto>>("grid");
};

/// The components of a kit.
class TFormRegEstoqueITP : public TFormRegLancto<ComponenteDoKit> {
public:
    explicit TFormRegEstoqueITP(int produto);

private:
    void edtCodigoExit();
    void btnPesquisarClick();
    void limparGets();
    void processaF7() override;

    const int m_produto;
    QList<ComponenteDoKit> m_lidos;
    TVisor* edtCodprod = cria<TVisor>("edtCodprod", Qt::AlignRight);
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});
};

/// The situations that a product is sold in, each with its price.
class TFormRegEstoqueSituacoes : public TFormPadrao {
public:
    explicit TFormRegEstoqueSituacoes(int produto);

private:
    // One value tells both whether the entry panel is open and what it is open for, so adding and
    // editing can't be on at the same time.
    enum class Painel { Fechado, Inclusao, Edicao };

    void GetPreco(Painel painel);
    void btnF3Click();
    void btnF4Click();
    void btnIncluirRegClick();
    void btnF7Click();
    bool FormCloseQuery() override;

    const int m_produto;
    QList<SituacaoDoProduto> m_lidas;
    Painel m_painel = Painel::Fechado;
    QWidgetList m_comandos;
    TVisor* edtNomeProd = cria<TVisor>("edtNomeProd");
    TVisorNum* edtVenda = cria<TVisorNum>("edtVenda");
    tGrade<SituacaoDoProduto>* grid = cria<tGrade<SituacaoDoProduto>>("grid");
    TAlignEdit* edtDescricao = cria<TAlignEdit>("edtDescricao", {.maximo = 40});
    TEditNum* edtPreco = cria<TEditNum>("edtPreco");
    // Has no initializer, unlike the controls above, so the constructor must set it before
    // anything reads it.
    QWidget* pnlReg;
};

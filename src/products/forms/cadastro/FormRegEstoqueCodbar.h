#pragma once

#include "core/forms/FormRegLancto.h"
#include "products/cadastro/CodigosDeBarras.h"
#include "products/cadastro/PainelDoProduto.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"
#include "products/forms/precos/FormConfPreco.h"

struct ProdutoDoCodbar {
    int codigo = 0;
    Currency saldo; ///< The store's and the deposit's.
};

/// A product's barcodes and packages. Each change is saved at once.
class TFormRegEstoqueCodbar : public TFormRegLancto<CodigoDoProduto> {
public:
    explicit TFormRegEstoqueCodbar(const ProdutoDoCodbar& produto);

private:
    void defineColunas();
    void AtuInterface(const QString& selecionar = {});
    CodigoDoProduto selecionado();
    [[noreturn]] void exigeInclusao();
    /// Whether "Código" holds another code than this one, the selected row's.
    bool outroDigitado(const CodigoDoProduto& codigo) const;
    /// Asks before something is done to the selected row, and says so where the operator may mean the code he typed.
    bool confirma(const CodigoDoProduto& codigo, const QString& pergunta) const;

    void btnOKClick();
    void btnCodBarClick();
    void BtnCtrlEClick();
    void btnCtrlDClick();
    void btnInativarClick();
    void btnF3Click() override;

    const ProdutoDoCodbar m_produto;
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = tamanhoDoCodBarras, .maiusculas = true});
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs", {.maximo = 20});
};

/// The package that one code stands for.
class TFormRegEstoqueCodbar_Embalagem : public TFormConfPreco {
public:
    TFormRegEstoqueCodbar_Embalagem(int produto, const QString& ean);

private:
    void SetItem();
    CodigoDoProduto digitada() const;
    void edtFatorExit();
    void edtDifVendaExit();
    void edtSeuPrecoExit();
    QString alertaDoPreco() const override;
    void ProcessarRelat() override;

    const int m_produto;
    const QString m_ean;
    CodigoDoProduto m_lida;
    Currency m_custo; ///< Of a unit.
    TVisor* edtCodigo = cria<TVisor>("edtCodigo");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUnProd = cria<TVisor>("edtUnProd");
    TVisorNum* edtVenda = cria<TVisorNum>("edtVenda");
    TAlignEdit* edtUn = cria<TAlignEdit>("edtUn", {.maximo = 2, .maiusculas = true});
    TEditNum* edtFator = cria<TEditNum>("edtFator", {.decimais = 3});
    TEditNum* edtVendaUnit = cria<TEditNum>("edtVendaUnit");
    TVisorNum* edtPrecoEmbalagem = cria<TVisorNum>("edtPrecoEmbalagem");
    TEditNum* edtDifVenda = cria<TEditNum>("edtDifVenda", {.decimais = 4, .percentual = true, .negativo = true});
    TEditNum* edtSeuPreco = cria<TEditNum>("edtSeuPreco");
    TAlignEdit* edtObs = cria<TAlignEdit>("edtObs", {.maximo = 20});
    QCheckBox* edtInativar = cria<QCheckBox>("edtInativar", "Inativar para pedido.");
    QCheckBox* edtInativarCaixa = cria<QCheckBox>("edtInativarCaixa", "Inativar no Caixa.");
};

/// The other products that have the auxiliary codes of the one being saved.
class TFormRegEstoque_CriticaCodAuxRepetido : public TFormPadrao {
public:
    TFormRegEstoque_CriticaCodAuxRepetido(int produto, const QStringList& codigos);

    /// Whether there is anything to show.
    bool EmUso() const { return m_emUso; }

private:
    bool m_emUso = false;
};

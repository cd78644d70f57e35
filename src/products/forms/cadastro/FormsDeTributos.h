/*
 * Declares the forms for a product's taxes. Three of them edit one product each, keeping its code
 * and the values read at opening, and do their saving in ProcessarRelat; the fourth only offers a
 * choice. The controls are created by the member initializers, after the base form and before the
 * constructor body, which can therefore lay them out and fill them straight away.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormConsulta.h"
#include "products/cadastro/TributosDoProduto.h"
#include "products/forms/cadastro/ControlesDoCadastro.h"
#include "products/tributacao/FiguraFiscal.h"
#include "stock/forms/FormRegEstoque_EmbalagemSelect.h"

/// A product's ICMS, FCP and substitution margin by destination state.
class TFormEstInterEstadualUF : public TFormConfRelat2 {
public:
    explicit TFormEstInterEstadualUF(int produto);

private:
    void btnIncluirClick();
    // Deletes from the database as soon as the user agrees, without waiting for ProcessarRelat.
    void btnF3Click();
    void ProcessarRelat() override;

    const int m_produto;
    // Not const, unlike its counterparts below, because a deleted state has to leave this list as
    // well.
    QList<ImpostoInterUF> m_lidos;
    TAlignEdit* edtUF = cria<TAlignEdit>("edtUF", {.maximo = 2, .maiusculas = true});
    TEditNum* edtAliqIcms = cria<TEditNum>("edtAliqIcms", {.percentual = true});
    TEditNum* edtAliqFCP = cria<TEditNum>("edtAliqFCP", {.percentual = true});
    TEditNum* edtMvaSt = cria<TEditNum>("edtMvaSt", {.percentual = true});
    tGrade<ImpostoInterUF>* grid = cria<tGrade<ImpostoInterUF>>("grid");
};

/// A product's CFOPs and tax codes on the NF-e of a wholesale order.
class TFormRegEst_CfopAtacado : public TFormConfRelat2 {
public:
    explicit TFormRegEst_CfopAtacado(int produto);

private:
    ItemDeTela linhaDaAliquota(TEditDigitos* edtAliquota, const QString& sufixo);
    // Needs at least one destination, with the code field first.
    void ligaBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos);
    void mostra(const CfopDeAtacado& cfop);
    void ProcessarRelat() override;

    const int m_produto;
    // Empty when the product had no such record at opening; saving and deleting both depend on
    // that.
    const std::optional<CfopDeAtacado> m_lido;
    TEditDigitos* edtCfopTribE = cria<TEditDigitos>("edtCfopTribE", 4);
    TEditDigitos* edtCfopStE = cria<TEditDigitos>("edtCfopStE", 4);
    TEditDigitos* edtCfopTribI = cria<TEditDigitos>("edtCfopTribI", 4);
    TEditDigitos* edtCfopStI = cria<TEditDigitos>("edtCfopStI", 4);
    TEditDigitos* edtCst = cria<TEditDigitos>("edtCst", 3);
    TEditDigitos* edtCsosn = cria<TEditDigitos>("edtCsosn", 3);
    TCombo* boxCstIPI = cria<TCombo>("boxCstIPI", CstsDeIpi());
    TEditDigitos* edtCstPisCof = cria<TEditDigitos>("edtCstPisCof", 3);
    TVisor* edtPisCofDesc = cria<TVisor>("edtPisCofDesc");
    TEditDigitos* edtAliqICMS = cria<TEditDigitos>("edtAliqICMS", 3);
    TEditDigitos* edtAliqICMSCRT1 = cria<TEditDigitos>("edtAliqICMSCRT1", 3);
    TEditNum* edtMvaST = cria<TEditNum>("edtMvaST", {.percentual = true});
    TEditNum* edtDiferimento = cria<TEditNum>("edtDiferimento", {.percentual = true});
};

/// A product's tax code and CFOPs on other invoices.
class TFormRegEstoqueConfTributoNF : public TFormConfRelat2 {
public:
    explicit TFormRegEstoqueConfTributoNF(int produto);

private:
    void ProcessarRelat() override;

    const int m_produto;
    // Not optional: the fields are filled from it without a test.
    const TributoNF m_lido;
    // Holds a CSOSN when the current branch is under Simples Nacional, and a CST otherwise.
    TEditDigitos* edtCst = cria<TEditDigitos>("edtCst", 3);
    TEditDigitos* edtCfop_UF = cria<TEditDigitos>("edtCfop_UF", 4);
    TEditDigitos* edtCfop = cria<TEditDigitos>("edtCfop", 4);
};

/// Chooses one of the classifications that the provider has for an NCM.
class TFormRegEstoque_TributacaoSelect : public TFormEscolheCartao {
public:
    // The list must hold at least one classification.
    explicit TFormRegEstoque_TributacaoSelect(const QList<tProdutoFiguraFiscal>& figuras);
};

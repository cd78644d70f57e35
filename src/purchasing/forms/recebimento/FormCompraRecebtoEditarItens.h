#pragma once

#include "core/forms/CamposFiscais.h"
#include "core/forms/FormConfRelat2.h"
#include "purchasing/recebimento/Item.h"
#include "stock/EmbalagemLida.h"

/// One line of a receipt, with its taxes, lots and sizes. Nothing leaves it until it is confirmed.
class TFormCompraRecebtoEditarItens : public TFormConfRelat2 {
public:
    TFormCompraRecebtoEditarItens(const Recebimento& compra, const ItemDeCompra& item, bool novo);

    const ItemDeCompra& resultado() const { return m_resultado; }

private:
    void FormShow() override;
    void ProcessarRelat() override;

    TEditNum* valor(const QString& nome, Currency ItemDeCompra::*campo, OpcoesNum opcoes = {});
    void montaCampos(bool comLocal);
    void ligaCampos();
    /// The line as the controls have it.
    ItemDeCompra item() const;
    void mostraCalculos();
    void mostraProduto();
    void mostraTributosDeVenda(const QString& letra, int aliquota);
    /// The tax letter shown, and the code of its rate when it has one.
    std::pair<QString, int> tributosDeVenda() const;

    /// The package whose barcode the line was typed by.
    EmbalagemLida embalagemLida() const;
    /// Asks whether goods kept by a measure, as tiles by M2, are billed by the package scanned or by that measure.
    void confereMedida();

    void edtCodigoExit();
    void edtQuantExit();
    void edtSubtotalExit();
    void edtValorSTExit();
    void edtCSTExit();
    void edtTribSaiClick();

    ItemDeCompra m_original; ///< As it came, or as the last discount, subtotal or substitution typed left it.
    ItemDeCompra m_exibido;  ///< As last shown.
    const bool m_novo;
    const bool m_csosn;
    const bool m_comAplicacaoEmVenda;
    const int m_fornecedor;
    const QString m_ufDoFornecedor;
    b_CheckCadEstoque m_produto;
    std::pair<QString, int> m_tributosDoProduto; ///< As `tributosDeVenda`.
    b_ItensLancSeq m_partes = m_original.partes;
    ItemDeCompra m_resultado;
    std::vector<std::pair<TEditNum*, Currency ItemDeCompra::*>> m_valores;

    static constexpr OpcoesNum percentual2{.percentual = true}, percentual4{.decimais = 4, .percentual = true};

    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUN = cria<TVisor>("edtUN");
    TVisor* getTipoProd = cria<TVisor>("getTipoProd");
    TEditNum* edtQuant = valor("edtQuant", &ItemDeCompra::quant, {.decimais = 4});
    TEditNum* edtUnitario = valor("edtUnitario", &ItemDeCompra::unitario, {.decimais = 4});
    TCombo* boxTipoDescItem = cria<TCombo>("boxTipoDescItem", {"$", "%"});
    TEditNum* edtDesc = valor("edtDesc", &ItemDeCompra::desconto, {.decimais = 4});
    TEditNum* edtSubtotal = cria<TEditNum>("edtSubtotal");
    TEditNum* edtFator = valor("edtFator", &ItemDeCompra::fator, {.decimais = 3});
    TVisor* lblPrecoFator2 = cria<TVisor>("lblPrecoFator2", Qt::AlignRight);
    TEditNum* edtOutros = valor("edtOutros", &ItemDeCompra::outros);
    TEditNum* edtFrete = valor("edtFrete", &ItemDeCompra::frete);
    TEditNum* edtSeguro = valor("edtSeguro", &ItemDeCompra::seguro);

    TAlignEdit* edtCFOPItem = cria<TAlignEdit>("edtCFOPItem", {.maximo = 4, .numerico = true});
    TAlignEdit* edtCST = cria<TAlignEdit>("edtCST", {.maximo = 3, .numerico = true});
    TEditNum* edtReducBcIcms = valor("edtReducBcIcms", &ItemDeCompra::reducIcms, percentual2);
    TEditNum* edtBaseCalc = valor("edtBaseCalc", &ItemDeCompra::baseIcms);
    TEditNum* edtICMS = valor("edtICMS", &ItemDeCompra::aliqIcms, percentual2);
    TVisor* edtVAliqICMS = cria<TVisor>("edtVAliqICMS", Qt::AlignRight);
    TEditNum* edtReducBcIcmsST = valor("edtReducBcIcmsST", &ItemDeCompra::reducSt, percentual2);
    TEditNum* edtBaseST = valor("edtBaseST", &ItemDeCompra::baseSt);
    TEditNum* edtAliqST = valor("edtAliqST", &ItemDeCompra::aliqSt, percentual4);
    TEditNum* edtValorST = cria<TEditNum>("edtValorST");
    TEditNum* edtMvaST = valor("edtMvaST", &ItemDeCompra::mvaSt, percentual4);
    TEditNum* edtValorFcpStItem = valor("edtValorFcpStItem", &ItemDeCompra::fcpSt);
    TEditNum* edtVIPI = valor("edtVIPI", &ItemDeCompra::vIpi);
    TEditNum* edtAliqIPI = valor("edtAliqIPI", &ItemDeCompra::aliqIpi, percentual4);
    TEditNum* edtvPIS = valor("edtvPIS", &ItemDeCompra::vPis);
    TEditNum* edtVCofins = valor("edtVCofins", &ItemDeCompra::vCofins);
    TEditNum* edtPercDiferimento = valor("edtPercDiferimento", &ItemDeCompra::percDiferimento, percentual2);
    TVisor* edtValorDiferimento = cria<TVisor>("edtValorDiferimento", Qt::AlignRight);
    TEditNum* edtValor_icmsDeson = valor("edtValor_icmsDeson", &ItemDeCompra::icmsDeson);
    TCombo* edtMotivoDeson = cria<TCombo>(
        "edtMotivoDeson",
        {"", "1-Táxi", "3-Produtor Agropecuário", "4-Frotista/Locadora", "5-Diplomático/Consular",
         "6-Utilitários e Motocicletas da Amazônia Ocidental e Áreas de Livre Comércio (Resolução 714/88 e 790/94)",
         "7-SUFRAMA", "8-Venda a Órgão Público", "9-Outros. (NT 2011/004)"});
    TCombo* boxLocalDep = cria<TCombo>("boxLocalDep");
    TAlignEdit* edtDescComp = cria<TAlignEdit>("edtDescComp", {.maximo = 60});

    TCombo* edtTribSai = cria<TCombo>("edtTribSai");
    TAlignEdit* edtIcmVnd = cria<TAlignEdit>("edtIcmVnd", {.maximo = 3, .numerico = true, .codigo = true});
    TVisorAliquota* edtAliqIcmVnd = cria<TVisorAliquota>("edtAliqIcmVnd");
    TVisor* pnlCstSugestao = cria<TVisor>("pnlCstSugestao");
};

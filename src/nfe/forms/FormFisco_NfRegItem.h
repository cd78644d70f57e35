/*
 * Declares the item form as a set of controls tied to the members of ItemFaturado by member
 * pointers. The controls are built by default member initialisers, so the order of declaration is
 * also the order of construction, and the helpers valor, taxa and visor are already at work before
 * the constructor body starts. The item itself is inside m_digitacao, and callers read it through
 * item() once the form is confirmed.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "nfe/nota/DigitacaoDeItem.h"

/// Enters or changes one item of an invoice, with its taxes.
class TFormFisco_NfRegItem : public TFormConfRelat2 {
public:
    explicit TFormFisco_NfRegItem(const PedidoDeItem& pedido);

    /// As it was confirmed.
    const ItemFaturado& item() const { return m_digitacao.item; }

private:
    using Regra = void (DigitacaoDeItem::*)();

    // Stores the item only after the last check has passed.
    void ProcessarRelat() override;

    void montaTela();
    void ligaCampos();
    /// An entry that shows and sets that amount of the item.
    TEditNum* valor(const QString& nome, Currency ItemFaturado::*campo, OpcoesNum opcoes = {});
    // For rates that cannot go above 100 percent. Rates that may exceed it call valor with a limit
    // of their own.
    TEditNum* taxa(const QString& nome, Currency ItemFaturado::*campo);
    // Not entered in m_valores, so such a field is filled by mostraItem but not read by
    // leControles.
    TVisor* visor(const QString& nome) { return cria<TVisor>(nome, Qt::AlignRight); }

    /// Hands what was typed to the rules, runs one of them, and shows the outcome.
    void aplica(const Acao& regra);
    // Delays the rule: nothing runs until the returned action is called.
    Acao regra(Regra regra);
    // Goes from screen to item, and mostraItem goes the other way; the two must cover the same
    // editable fields.
    void leControles();
    void mostraItem();
    void mostraCamposDoCst();
    void mostraCombos();
    void poeAliquotaDepoisDe(QWidget* controle);

    void edtCodigoExit();
    void edtCodPisCofExit();

    // Must stay above the controls, because the initialiser of boxTipoIPI asks it for the list of
    // IPI situations.
    DigitacaoDeItem m_digitacao;
    // Must be declared before the first control made by valor or taxa, since their initialisers
    // append to it. The controls are held here as plain pointers beside the member each one edits.
    std::vector<std::pair<TEditNum*, Currency ItemFaturado::*>> m_valores;
    // Null until montaTela builds the row, so poeAliquotaDepoisDe must not run before that.
    QBoxLayout* m_linhaDoIcms = nullptr;
    bool m_codigoDigitado = false; ///< Since the product was chosen.

    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 14, .numerico = true, .codigo = true});
    TVisor* edtDescricao = cria<TVisor>("edtDescricao");
    TVisor* edtUn = cria<TVisor>("edtUn");
    TEditNum* edtQuant = valor("edtQuant", &ItemFaturado::quant, {.decimais = 3});
    TEditNum* edtUnitario = valor("edtUnitario", &ItemFaturado::unitario, {.decimais = 4});
    // leControles compares the text with "%", so changing that entry here would turn percentages
    // into money.
    TCombo* boxTipoDescItem = cria<TCombo>("boxTipoDescItem", {"$", "%"});
    // Made without valor because the discount as typed belongs to m_digitacao and not to a member
    // of the item.
    TEditNum* edtDesc = cria<TEditNum>("edtDesc");
    TVisor* edtSubtotal = visor("edtSubtotal");
    TEditNum* edtSeguro = valor("edtSeguro", &ItemFaturado::seguro);
    TEditNum* edtFrete = valor("edtFrete", &ItemFaturado::frete);
    TEditNum* edtOutros = valor("edtOutros", &ItemFaturado::outros);
    TEditNum* edtPesoB = valor("edtPesoB", &ItemFaturado::pesoB, {.decimais = 3});
    TEditNum* edtPesoL = valor("edtPesoL", &ItemFaturado::pesoL, {.decimais = 3});
    TRotulo* lblTotalPeso = cria<TRotulo>("lblTotalPeso");
    TAlignEdit* edtDescComp = cria<TAlignEdit>("edtDescComp", {.maximo = 250});

    TAlignEdit* edtNCM = cria<TAlignEdit>("edtNCM", {.maximo = 8, .numerico = true});
    TAlignEdit* edtCFOP = cria<TAlignEdit>("edtCFOP", {.maximo = 4, .numerico = true});
    TAlignEdit* edtCodCest = cria<TAlignEdit>("edtCodCest", {.maximo = 7, .numerico = true});
    TAlignEdit* edtCST = cria<TAlignEdit>("edtCST", {.maximo = 3, .numerico = true});

    TEditNum* edtIcmReduc = taxa("edtIcmReduc", &ItemFaturado::reducBC);
    TEditNum* edtBaseCalc = valor("edtBaseCalc", &ItemFaturado::baseIcms);
    TEditNum* edtIcms = taxa("edtIcms", &ItemFaturado::aliqIcms);
    TVisor* edtVAliqICMS = visor("edtVAliqICMS");
    // A margin can be more than the price itself, so this percentage goes beyond the limit of 100
    // that taxa sets.
    TEditNum* edtMvaSt = valor("edtMvaSt", &ItemFaturado::mvaSt, {.percentual = true, .maximo = 999.99_rs});
    TEditNum* edtBaseSt = valor("edtBaseSt", &ItemFaturado::baseSt);
    TEditNum* edtValorSt = valor("edtValorSt", &ItemFaturado::valorSt);
    TEditNum* edtPercST = taxa("edtPercST", &ItemFaturado::pSt);
    TEditNum* edtVlICMSSTDest = valor("edtVlICMSSTDest", &ItemFaturado::icmsStDest);

    TEditNum* edtBaseFCP = valor("edtBaseFCP", &ItemFaturado::baseFcp);
    TEditNum* edtAliqFCP = taxa("edtAliqFCP", &ItemFaturado::aliqFcp);
    TVisor* edtValorFCP = visor("edtValorFCP");
    TEditNum* edtBaseFCPST = valor("edtBaseFCPST", &ItemFaturado::baseFcpSt);
    TEditNum* edtAliqFCPST = taxa("edtAliqFCPST", &ItemFaturado::aliqFcpSt);
    TVisor* edtValorFCPST = visor("edtValorFCPST");
    TEditNum* edtBaseFCPSTRet = valor("edtBaseFCPSTRet", &ItemFaturado::baseFcpStRet);
    TEditNum* edtAliqFCPSTRet = taxa("edtAliqFCPSTRet", &ItemFaturado::aliqFcpStRet);
    TVisor* edtValorFCPSTRet = visor("edtValorFCPSTRet");

    TEditNum* edtPercDiferimento = taxa("edtPercDiferimento", &ItemFaturado::percDiferimento);
    TVisor* edtValorDiferimento = visor("edtValorDiferimento");
    TCombo* edtMotivoDeson = cria<TCombo>("edtMotivoDeson");
    TEditNum* edtValorDeson = valor("edtValorDeson", &ItemFaturado::valorIcmsDeson);

    TCombo* boxTipoIPI = cria<TCombo>("boxTipoIPI", m_digitacao.situacoesDoIpi());
    // The position is what counts: index 0 is read as a percentage, any other as a value per unit.
    TCombo* boxCalcIPI = cria<TCombo>("boxCalcIPI", {"Percentual", "em Valor"});
    TEditNum* edtBaseIpiItem = valor("edtBaseIpiItem", &ItemFaturado::baseIpi);
    // Holds a percentage or an amount of money per unit, depending on boxCalcIPI, hence the high
    // limit and the switch made in mostraCombos.
    TEditNum* edtIpiItem = valor("edtIpiItem", &ItemFaturado::aliqIpi, {.maximo = 99'999'999.99_rs});
    TVisor* edtValorIPI = visor("edtValorIPI");

    TAlignEdit* edtCodPisCof = cria<TAlignEdit>("edtCodPisCof", {.maximo = 3, .numerico = true, .codigo = true});
    // Filled by the lookups of the PIS/COFINS code, not by mostraItem.
    TVisor* edtNomePisCof = cria<TVisor>("edtNomePisCof");
    TVisor* edtCstPisCof = cria<TVisor>("edtCstPisCof");
    TVisor* edtAliqPis = visor("edtAliqPis");
    TVisor* edtAliqCof = visor("edtAliqCof");
};

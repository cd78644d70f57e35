/*
 * Shows one invoice item on a form and lets the tax rules held by DigitacaoDeItem recalculate it
 * as the user moves between fields. Screen and item are kept in step by one cycle: leControles
 * copies the controls into m_digitacao.item, a rule changes the item, and mostraItem writes the
 * result back. aplica runs that cycle, and ligaCampos decides which rule follows which field. The
 * product code takes a longer path, because a product must be found before any rule can run.
 * ProcessarRelat repeats the key rules and the checks in a fixed order before the item is stored.
 */
#include "nfe/forms/FormFisco_NfRegItem.h"

#include "core/Dados.h"
#include "core/Tabelas.h"
#include "core/Telas.h"
#include "core/forms/CamposFiscais.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Embalagens.h"
#include "stock/forms/QuantidadeDoItem.h"

namespace {

// Leaving out dica sets an empty tooltip, so the hint of an earlier caption does not linger when
// mostraCamposDoCst goes back to the plain one.
void rotula(QWidget* controle, const QString& rotulo, const QString& dica = {})
{
    RotuloDe(controle)->setText(rotulo);
    RotuloDe(controle)->setToolTip(dica);
}

// A factor of 1 with a fractional quantity matches neither branch: 2.5 differs from its truncation
// 2, so the decimals stay as they are, while 3 lets the product decide them.
void ajustaQuantidade(TEditNum* quant, const ItemFaturado& item)
{
    // Half a package may be whole units.
    if (item.fator != 1)
        quant->SetDecimais(3);
    else if (item.quant == TruncToCurr(0, item.quant))
        AjustaAoProduto(quant, item.codigo);
}

} // namespace

// The order matters: montaTela places the controls, mostraItem fills them, and ligaCampos comes
// last so that this first filling runs no rule.
TFormFisco_NfRegItem::TFormFisco_NfRegItem(const PedidoDeItem& pedido)
    : TFormConfRelat2("Lançamento de Item em Nota Fiscal")
    , m_digitacao(BancoCentral(), pedido)
{
    setWindowTitle(pedido.operacao ? pedido.operacao->descricao : "Lançamento");
    montaTela();
    btnOK->setVisible(!pedido.somenteLeitura);
    // The product of an existing item cannot be swapped: the code is open only when the request
    // brings no item.
    edtCodigo->setEnabled(!pedido.item);
    edtCFOP->setEnabled(!m_digitacao.cfopFixo());
    mostraItem();
    ajustaQuantidade(edtQuant, item());
    // mostraItem does not write the PIS/COFINS name, so an item that already has a code needs it
    // looked up here. Code 0 means none was chosen.
    if (item().codPisCof != 0)
        PreencheBusca(Dados::tPisCof, {{"codigo", edtCodPisCof}, {"descricao", edtNomePisCof}});
    ligaCampos();
}

// Records the control together with the member it edits, which is what lets leControles and
// mostraItem handle these amounts in a loop. A field made here needs no line of its own in either
// of them.
TEditNum* TFormFisco_NfRegItem::valor(const QString& nome, Currency ItemFaturado::*campo, OpcoesNum opcoes)
{
    return m_valores.emplace_back(cria<TEditNum>(nome, std::move(opcoes)), campo).first;
}

TEditNum* TFormFisco_NfRegItem::taxa(const QString& nome, Currency ItemFaturado::*campo)
{
    return valor(nome, campo, {.percentual = true, .maximo = 100});
}

void TFormFisco_NfRegItem::montaTela()
{
    constexpr int quantia = 10, aliquota = 8;
    // Kept in a member because poeAliquotaDepoisDe later moves the rate within this row.
    m_linhaDoIcms = EmLinha({{"Redução:", edtIcmReduc, aliquota},
                             {"Base Cálc.:", edtBaseCalc, quantia},
                             {"Alíquota:", edtIcms, aliquota},
                             {"Valor ICMS:", edtVAliqICMS, quantia},
                             {"MVA S.T.:", edtMvaSt, aliquota},
                             {"Base S.T.:", edtBaseSt, quantia},
                             {"Valor S.T.:", edtValorSt, quantia},
                             {"Alíq. S.T. + Alíq. FCP S.T.:", edtPercST, 18},
                             {"Valor ICMS S.T. Dest.:", edtVlICMSSTDest, 15}});
    // Both regimes share this one layout: the caption of the CST field comes from the parties of
    // the invoice, and fields that a CST does not use are hidden or disabled later, not left out.
    monta({
        EmLinha({{"Código:", edtCodigo, 14}, {"Descrição:", edtDescricao}, {"Un.:", edtUn, 5}}),
        EmLinha({{"Quantidade:", edtQuant, quantia},
                 {"Unitário:", edtUnitario, 12},
                 {"Desconto:", boxTipoDescItem, 6},
                 {"", edtDesc, quantia},
                 {"Subtotal:", edtSubtotal, 12},
                 {"Seguro:", edtSeguro, quantia},
                 {"Frete:", edtFrete, quantia},
                 {"Outros:", edtOutros, quantia}}),
        EmLinha({{"NCM:", edtNCM, quantia},
                 {"CFOP:", edtCFOP, 6},
                 {"CEST:", edtCodCest, aliquota},
                 {m_digitacao.pedido().partes.nomeDoCst() + ":", edtCST, 6}}),
        m_linhaDoIcms,
        EmLinha({{"Base FCP:", edtBaseFCP, 9},
                 {"Alíq. FCP:", edtAliqFCP, 7},
                 {"Valor FCP:", edtValorFCP, 7},
                 {"Base FCP ST:", edtBaseFCPST, 9},
                 {"Alíq. FCP ST:", edtAliqFCPST, aliquota},
                 {"Valor FCP ST:", edtValorFCPST, aliquota},
                 {"Base FCP ST Ret.:", edtBaseFCPSTRet, 10},
                 {"Alíq. FCP ST Ret.:", edtAliqFCPSTRet, 10},
                 {"Valor FCP ST ret.:", edtValorFCPSTRet, 10}}),
        EmLinha({{"CST IPI:", boxTipoIPI, 36},
                 {"Cálculo:", boxCalcIPI, 13},
                 {"Base Cálc.:", edtBaseIpiItem, quantia},
                 {"Alíquota:", edtIpiItem, quantia},
                 {"Valor IPI:", edtValorIPI, quantia}}),
        EmLinha({{"Percentual Diferimento :", edtPercDiferimento, 16},
                 {"Valor do ICMS Diferido:", edtValorDiferimento, 16},
                 {"Motivo Deson. ICMS :", edtMotivoDeson, 36},
                 {"Valor do ICMS Desonerado:", edtValorDeson, 19}}),
        EmLinha({{"Código tabela PIS/COFINS:", edtCodPisCof, 18},
                 {"", edtNomePisCof},
                 {"CST:", edtCstPisCof, 4},
                 {"Alíq. PIS:", edtAliqPis, aliquota},
                 {"Alíq. COFINS:", edtAliqCof, quantia}}),
        EmLinha({{"Peso Bruto:", edtPesoB, quantia},
                 {"Peso Líquido:", edtPesoL, quantia},
                 {"Descrição Complementar (Máx. 250 Caracteres):", edtDescComp}}),
    });
    pnlCorpo->layout()->setSpacing(6);
    RotuloDe(edtCST)->setObjectName("lblCst");
    RotuloDe(edtPercST)->setToolTip("Total da Alíquota de ICMS-S.T. e Alíquota de FCP S.T.");
    RotuloDe(edtVlICMSSTDest)->setToolTip("Informar o Valor do ICMS ST da UF destino.");
    edtMotivoDeson->setToolTip("Delete apaga o motivo.");
    DefinePapel(lblTotalPeso, "dica");
    botao(
        "btnCFOP", "Legenda CST/CSOSN", [] { AbreTela(TelaLegendaCst{}); }, Qt::Key_F2);
    static_cast<QBoxLayout*>(pnlRodape->layout())->insertWidget(1, lblTotalPeso);
}

void TFormFisco_NfRegItem::ligaCampos()
{
    using D = DigitacaoDeItem;
    // Fields that share a rule share a row. NCM, CEST, the complementary description and the
    // destination ICMS S.T. have no row, so what is typed there reaches the item the next time
    // leControles runs for another field, or on confirming.
    const std::pair<QWidgetList, Regra> saidas[] = {
        {{edtQuant, edtUnitario, edtDesc, edtSeguro, edtFrete, edtOutros}, &D::calculaSubtotal},
        {{edtCFOP}, &D::saiuDoCfop},
        {{edtCST}, &D::saiuDoCst},
        {{edtIcmReduc, edtBaseSt, edtValorSt, edtValorDeson}, &D::calculaBase},
        {{edtBaseCalc}, &D::saiuDaBase},
        {{edtIcms}, &D::saiuDaAliquota},
        {{edtBaseFCPST, edtBaseFCPSTRet, edtPercDiferimento}, &D::calculaIcms},
        {{edtMvaSt, edtPercST}, &D::calculaSubstituicao},
        {{edtBaseFCP}, &D::saiuDaBaseFcp},
        {{edtAliqFCP}, &D::saiuDaAliqFcp},
        {{edtAliqFCPST}, &D::saiuDaAliqFcpSt},
        {{edtAliqFCPSTRet}, &D::saiuDaAliqFcpStRet},
        {{edtMotivoDeson}, &D::saiuDoMotivoDeson},
        {{edtBaseIpiItem, edtIpiItem}, &D::calculaIpi},
    };
    for (const auto& [controles, aoDeixar] : saidas) {
        for (QWidget* controle : controles)
            aoSair(controle, regra(aoDeixar));
    }
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    // textEdited comes from typing and not from setText, so mostraItem rewriting the code does not
    // count as typed by the user.
    aoSinal(edtCodigo, &QLineEdit::textEdited, [this] { m_codigoDigitado = true; });
    aoSair(edtCodPisCof, [this] { edtCodPisCofExit(); });
    // The weights have no rule, but the empty one still runs the whole cycle, which stores them
    // and refreshes the total weight text.
    for (QWidget* peso : {edtPesoB, edtPesoL})
        aoSair(peso, [this] { aplica([] {}); });
    aoEntrar(edtAliqFCP, regra(&D::entrouNaAliqFcp));
    aoEntrar(edtAliqFCPST, regra(&D::entrouNaAliqFcpSt));
    aoEntrar(edtAliqFCPSTRet, regra(&D::entrouNaAliqFcpStRet));
    aoMudar(boxTipoIPI, regra(&D::mudouSituacaoDoIpi));
    aoMudar(boxCalcIPI, regra(&D::mudouCalculoDoIpi));
    // The same figure means different things in each mode, 10 in money or 10 percent, so it is
    // cleared on a switch. That has to come before the rule, because aplica reads edtDesc first.
    aoMudar(boxTipoDescItem, [this] {
        edtDesc->SetValor(0);
        regra (&D::calculaSubtotal)();
    });
    // Clearing the selection is not leaving the field, so the exit rule is called at once to bring
    // the item and the screen up to date.
    aoTeclar(edtMotivoDeson, Qt::Key_Delete, [this] {
        edtMotivoDeson->setCurrentIndex(-1);
        regra (&D::saiuDoMotivoDeson)();
    });
}

// Wraps a member pointer of DigitacaoDeItem in an action that goes through aplica. The action can
// be connected to an event, or called on the spot with a second pair of parentheses.
TFormPadrao::Acao TFormFisco_NfRegItem::regra(Regra regra)
{
    return [this, regra] { aplica([&] { (m_digitacao.*regra)(); }); };
}

// The controls are read before the rule so that it works on what is on screen. Only
// CampoDoItemRecusado is handled here; another exception, such as Abortado, leaves without
// mostraItem, so the screen keeps the typed values and the item has them too.
void TFormFisco_NfRegItem::aplica(const Acao& regra)
{
    leControles();
    try {
        regra();
    } catch (const CampoDoItemRecusado& recusado) {
        // The rule may have changed the item before refusing, so it is shown again before the
        // message points at the field.
        mostraItem();
        // recusado.campo is an index into this list, so its order must match the numbering used by
        // the exception: 0 is the first entry of the form, 1 the CFOP, 2 the NCM, and so on to 5
        // for the reduction.
        const QWidgetList campos{entradas().value(0), edtCFOP, edtNCM, boxTipoIPI, edtIcms, edtIcmReduc};
        recusa(campos[recusado.campo], recusado.mensagem());
    }
    mostraItem();
}

// Calculated amounts shown in a TVisor are not read back; they belong to the rules. Whatever is
// added to mostraItem as an editable field must be added here too, or the next cycle overwrites
// what the user typed.
void TFormFisco_NfRegItem::leControles()
{
    ItemFaturado& item = m_digitacao.item;
    for (const auto& [edit, campo] : m_valores)
        item.*campo = edit->Valor();
    // The discount is kept beside the item, as typed and with its kind, because the figure alone
    // does not tell money from percent.
    m_digitacao.desconto = edtDesc->Valor();
    m_digitacao.descontoPercentual = boxTipoDescItem->currentText() == "%";
    item.ncm = edtNCM->texto();
    item.cest = edtCodCest->texto();
    item.cfop = edtCFOP->inteiro();
    item.cst = edtCST->texto();
    // The code is taken from the first two characters of the chosen text, so the entries of this
    // list and of the IPI list must begin with it.
    item.motivoDeson = soNumero(edtMotivoDeson->currentText().left(2));
    item.cstIpi = boxTipoIPI->currentText().left(2);
    item.calcIpi = boxCalcIPI->currentIndex() == 0 ? CalculoIpi::percentual : CalculoIpi::porUnidade;
    item.codPisCof = edtCodPisCof->inteiro();
    item.descComp = edtDescComp->texto();
}

// The combos go first because they switch edtIpiItem between percentage and amount before its
// value is set.
void TFormFisco_NfRegItem::mostraItem()
{
    const ItemFaturado& item = m_digitacao.item;
    mostraCombos();
    for (const auto& [edit, campo] : m_valores)
        edit->SetValor(item.*campo);
    edtDesc->SetValor(m_digitacao.desconto);
    edtCodigo->SetInteiro(item.codigo);
    edtDescricao->setText(item.descricao);
    edtUn->setText(item.unEmb);
    edtNCM->setText(item.ncm);
    edtCFOP->SetInteiro(item.cfop);
    edtCodCest->setText(item.cest);
    edtCodCest->setVisible(m_digitacao.temCest());
    edtCST->setText(item.cst);
    edtCodPisCof->SetInteiro(item.codPisCof);
    edtCstPisCof->setText(item.cstPis);
    edtDescComp->setText(item.descComp);
    lblTotalPeso->setText(m_digitacao.textoDoPeso());
    // These are results, so they are only displayed. The subtotal and the ICMS amount are worked
    // out by the item on each call, the others are stored in it.
    const std::pair<TVisor*, Currency> visores[] = {
        {edtSubtotal, item.subtotal()}, {edtVAliqICMS, item.valorIcms()}, {edtValorDiferimento, item.valorDiferimento},
        {edtValorFCP, item.valorFcp},   {edtValorFCPST, item.valorFcpSt}, {edtValorFCPSTRet, item.valorFcpStRet},
        {edtValorIPI, item.valorIpi},   {edtAliqPis, item.aliqPis},       {edtAliqCof, item.aliqCofins}};
    for (const auto& [controle, quantia] : visores)
        controle->setText(CurrToStr2(quantia));
    mostraCamposDoCst();
}

void TFormFisco_NfRegItem::mostraCombos()
{
    const ItemFaturado& item = m_digitacao.item;
    // Without the blockers, setting the index from code would fire aoMudar, whose rule ends in
    // mostraItem and so comes back here. They are released when the method returns.
    const QSignalBlocker tipoCalado(boxTipoIPI), calculoCalado(boxCalcIPI);
    ComboBoxLocate(boxTipoIPI, item.cstIpi);
    const bool porUnidade = item.calcIpi == CalculoIpi::porUnidade;
    boxCalcIPI->setCurrentIndex(porUnidade ? 1 : 0);
    // The same two fields serve both calculations: base and rate for a percentage, total units and
    // value per unit otherwise. The captions must follow the mode or the figures would be misread.
    rotula(edtBaseIpiItem, porUnidade ? "Qt.Tot.Un.:" : "Base Cálc.:");
    rotula(edtIpiItem, porUnidade ? "Valor Un.:" : "Alíquota:");
    edtIpiItem->SetPercentual(!porUnidade);
    AcessarEnabled({boxCalcIPI, edtBaseIpiItem, edtIpiItem}, m_digitacao.ipiTributado());

    // The reasons on offer depend on the CST, so the list is loaded again before the item's reason
    // is located in it.
    CarregaMotivoDesoneracao(edtMotivoDeson, item.cst);
    ComboBoxLocate(edtMotivoDeson, item.motivoDeson);
}

// Turns the flags of the current CST into what is visible, enabled and captioned. It runs on every
// mostraItem, so each flag has to be applied in both directions, or a field would stay as the
// previous CST left it.
void TFormFisco_NfRegItem::mostraCamposDoCst()
{
    const CamposDoCst& campos = m_digitacao.campos();
    AcessarVisible({edtIcmReduc, edtIcms}, !campos.retido);
    AcessarVisible({edtBaseCalc, edtVAliqICMS}, campos.base());
    AcessarEnabled({edtIcmReduc, edtBaseCalc, edtIcms, edtVAliqICMS}, campos.tributado);
    edtMvaSt->setVisible(campos.mva());
    AcessarVisible({edtBaseSt, edtValorSt}, campos.substituicao);
    edtPercST->setVisible(campos.retido);
    edtVlICMSSTDest->setVisible(campos.stDestino);
    // With tax already withheld, the same two fields hold the figures of the earlier purchase, so
    // only their captions change.
    if (campos.retido) {
        rotula(edtBaseSt, "BC ST Ret.Ant.:", "Base Cálculo ST Retido Anteriormente");
        rotula(edtValorSt, "ICMS ST Ret.Ant.:", "ICMS ST Retido Anteriormente");
    } else {
        rotula(edtBaseSt, "Base S.T.:");
        rotula(edtValorSt, "Valor S.T.:");
    }
    poeAliquotaDepoisDe(campos.soSubstituicao ? edtBaseSt : edtBaseCalc);

    edtBaseFCP->setEnabled(campos.baseFcp);
    edtAliqFCP->setEnabled(campos.aliqFcp);
    AcessarEnabled({edtBaseFCPST, edtAliqFCPST}, campos.fcpSt);
    AcessarEnabled({edtBaseFCPSTRet, edtAliqFCPSTRet}, campos.fcpStRet);
    edtPercDiferimento->setEnabled(campos.diferimento);
    edtMotivoDeson->setEnabled(campos.motivoDeson);
    edtValorDeson->setEnabled(campos.valorDeson);
}

// Layout positions belong to the block holding caption and entry, hence parentWidget. When the
// rate is already in place nothing is touched, since this runs at every refresh.
void TFormFisco_NfRegItem::poeAliquotaDepoisDe(QWidget* controle)
{
    QWidget* const aliquota = edtIcms->parentWidget();
    if (m_linhaDoIcms->indexOf(aliquota) == m_linhaDoIcms->indexOf(controle->parentWidget()) + 1)
        return;
    m_linhaDoIcms->removeWidget(aliquota);
    // The position is looked up again after the removal, because taking the rate out shifts what
    // follows. Counting from 0, the rate at 2 has to go after Base S.T. at 5: once it is removed
    // that block is at 4, and the rate goes in at 5.
    m_linhaDoIcms->insertWidget(m_linhaDoIcms->indexOf(controle->parentWidget()) + 1, aliquota, 0, Qt::AlignBottom);
    // Moving the widget does not change the focus chain, so Tab has to be told about the new
    // neighbour.
    setTabOrder(controle, edtIcms);
}

// Leaving the field with the code unchanged does nothing, which keeps the typed prices and taxes.
// For an item of product 120 with factor 12, passing through the field keeps the package, while
// typing 120 again searches for the product anew.
void TFormFisco_NfRegItem::edtCodigoExit()
{
    // A package is shown by its product's code, which typed again means the single piece.
    const bool desembala = m_codigoDigitado && item().fator != 1;
    if (item().codigo != 0 && edtCodigo->texto() == QString::number(item().codigo) && !desembala)
        return;
    auto produto = est_PesquisaProduto(BancoCentral(), {.texto = edtCodigo->texto(), .comMarca = true});
    // With no product chosen, Abortado leaves before the item is touched, and m_codigoDigitado
    // stays set for the next attempt.
    if (!produto)
        throw Abortado();
    // It would offer a list for a single piece.
    if (produto->fatorEan != 1 && !EscolheEmbalagemPorCodBarras(BancoCentral(), *produto, produto->ean, 0)) {
        recusa(edtCodigo,
               "Esta embalagem está inativa para pedido, ou sem unidade.\n"
               "Confira-a no cadastro do produto (F11, Ctrl+E).");
    }
    // Cleared only once a product is accepted, so that merely passing through the field afterwards
    // does not undo a package.
    m_codigoDigitado = false;
    aplica([&] {
        m_digitacao.escolheProduto(*produto);
        edtNomePisCof->setText(m_digitacao.lePisCofins());
    });
    // The new product may have another factor, so the decimals are set again, after aplica has
    // updated the item.
    ajustaQuantidade(edtQuant, item());
}

// The search runs first because it may change the code in the field, and aplica then reads that
// code into the item before lePisCofins uses it.
void TFormFisco_NfRegItem::edtCodPisCofExit()
{
    SQL_Browser(Dados::tPisCof, {{"codigo", edtCodPisCof}});
    aplica([this] { edtNomePisCof->setText(m_digitacao.lePisCofins()); });
}

// Each step relies on the ones before it, and a step that throws keeps gravaNoProduto and conclui
// from being reached. The PIS/COFINS data is read again first, from the code on screen.
void TFormFisco_NfRegItem::ProcessarRelat()
{
    aplica([this] { edtNomePisCof->setText(m_digitacao.lePisCofins()); });
    VerificaEdits(
        {edtCodigo, edtQuant, edtUnitario, {edtNCM, "Código NCM"}, edtCFOP, edtCST, {edtCodPisCof, "PIS/COFINS"}});
    // Runs the CST rule again so that campos(), which decides the checks below, matches the CST on
    // screen.
    regra (&DigitacaoDeItem::saiuDoCst)();
    aplica([this] { m_digitacao.verificaCodigos(); });
    // Under this regime, a CST with tax withheld earlier needs both the base and the tax from the
    // purchase; a zero in either is refused.
    if (m_digitacao.pedido().partes.simples() && m_digitacao.campos().retido) {
        for (const auto& [campo, nome] : {std::pair{edtBaseSt, "BC ICMS ST"}, {edtValorSt, "ICMS ST"}}) {
            if (campo->Valor() == 0)
                recusa(campo,
                       QString("Favor informar o campo \"%1 retido anteriormente\".\n"
                               "Está na nota de compra do produto: informe a parte destas unidades.")
                           .arg(nome));
        }
    }
    // A reason is demanded only when the CST allows an exempted amount and one was entered.
    if (edtValorDeson->isEnabled() && edtValorDeson->Valor() > 0)
        VerificaEdits({{edtMotivoDeson, "Motivo Deson. ICMS"}});
    // The IPI check comes after this, so it judges the recalculated base and rate that aplica has
    // just shown.
    regra (&DigitacaoDeItem::recalcula)();
    if (m_digitacao.ipiTributado())
        VerificaEdits({{edtBaseIpiItem, "Base IPI"}, {edtIpiItem, "IPI"}});
    m_digitacao.gravaNoProduto();
    conclui();
}

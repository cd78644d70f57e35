/*
 * Edits one line of a purchase being received, new or already there. The line lives in two places:
 * m_original holds what no field shows, and item() lays the fields over a copy of it. The
 * constructor fills the fields before ligaCampos connects them, and FormShow then loads the
 * product. Handlers that change something beyond the fields put it in m_original, and
 * mostraCalculos shows the derived figures again. ProcessarRelat repeats the checks and leaves the
 * finished line in m_resultado.
 */
#include "purchasing/forms/recebimento/FormCompraRecebtoEditarItens.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Telas.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "stock/Estoque.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Locais.h"
#include "stock/Produtos.h"

namespace {

// Positions in boxTipoDescItem, so they must follow the order of its entries.
constexpr int descontoEmValor = 0, descontoEmPercentual = 1;
constexpr int regimeSimples = 1, regimeComCst = 2;

} // namespace

TFormCompraRecebtoEditarItens::TFormCompraRecebtoEditarItens(const Recebimento& compra, const ItemDeCompra& item,
                                                             bool novo)
    : TFormConfRelat2(novo ? "Lançamento de Item Avulso" : "Alteração no Lançamento de Item",
                      compra.fornecedor.nome.trimmed() + " (" + compra.fornecedor.uf.trimmed() + ")")
    , m_original(item)
    , m_novo(novo)
    , m_csosn(compra.crt == regimeSimples)
    , m_comAplicacaoEmVenda(!ConfigLigada("Compra_InativarAplicVnd"))
    , m_fornecedor(compra.fornecedor.codigo)
    , m_ufDoFornecedor(compra.fornecedor.uf)
{
    setWindowTitle("Recebimento de Compras");
    montaCampos(tConfig::EstQuantLoc() && compra.estoque == Estoque::deposito);
    botao(
        "btnCFOP", "Códigos Tributários", [] { AbreTela(TelaLegendaCst{}); }, Qt::Key_F2);

    // item() walks the same list the other way, so a number field created through valor() is both
    // filled and read without further code.
    for (const auto& [edit, campo] : m_valores)
        edit->SetValor(item.*campo);
    // A line stores its discount as a percentage, so an existing one opens in that mode. This
    // comes before ligaCampos, because the handler connected there clears the discount when the
    // mode changes.
    boxTipoDescItem->setCurrentIndex(novo ? descontoEmValor : descontoEmPercentual);
    edtNome->setText(item.nome);
    if (!item.un.isEmpty())
        RotuloDe(edtFator)->setText("Fator (" + item.un + "):");
    edtCFOPItem->setText(item.cfop);
    edtCST->setText(item.cst);
    edtDescComp->setText(item.descComp);
    // An invoice may give a reason that the list lacks.
    if (!item.motivoDeson.isEmpty() && ComboBoxLocate(edtMotivoDeson, item.motivoDeson + "-") < 0) {
        // The dash is needed because item() takes the reason as the text before the first one:
        // "9-" is read back as "9".
        edtMotivoDeson->addItem(item.motivoDeson + "-");
        edtMotivoDeson->setCurrentIndex(edtMotivoDeson->count() - 1);
    }
    // Connected last, so that filling the fields above does not set off their handlers.
    ligaCampos();
}

TEditNum* TFormCompraRecebtoEditarItens::valor(const QString& nome, Currency ItemDeCompra::*campo, OpcoesNum opcoes)
{
    // The pair keeps the edit beside the member it stands for, and emplace_back returns that pair,
    // whose first part is the edit just created.
    return m_valores.emplace_back(cria<TEditNum>(nome, std::move(opcoes)), campo).first;
}

void TFormCompraRecebtoEditarItens::montaCampos(bool comLocal)
{
    QGroupBox* aplicacao = Quadro("Aplicação em Venda",
                                  {EmLinha({{"Regime ICMS Saída:", edtTribSai, 18},
                                            {rotuloCodAliquota, edtIcmVnd, 11},
                                            {" ", edtAliqIcmVnd, 8},
                                            ItemDeTela::folga(),
                                            {"Sugestão para Aplicação do ICMS na Saída:", pnlCstSugestao, 34}})});
    monta({
        EmLinha({{"Código:", edtCodigo, 15},
                 {"Descrição:", edtNome},
                 {"Un.:", edtUN, 8},
                 {"Tipo do Item", getTipoProd, 26}}),
        EmLinha({{"Quantidade:", edtQuant, 11},
                 {"Unitário:", edtUnitario, 11},
                 {"Desconto:", boxTipoDescItem, 6},
                 {" ", edtDesc, 9},
                 {"Subtotal:", edtSubtotal, 11},
                 {"Fator:", edtFator, 8},
                 {"Pr.Fatorizado:", lblPrecoFator2, 10},
                 ItemDeTela::folga()}),
        EmLinha({{"Outros:", edtOutros, 11},
                 {"Frete:", edtFrete, 11},
                 {"Seguro:", edtSeguro, 11},
                 {"Descrição Complementar (Máx. 60 caracteres):", edtDescComp},
                 {"Ponto de Estoque:", boxLocalDep, 20}}),
        Quadro("Impostos",
               {
                   EmLinha({{"CFOP:", edtCFOPItem, 5},
                            {m_csosn ? "CSOSN:" : "CST:", edtCST, 5},
                            {"Reduc. BC ICMS:", edtReducBcIcms, 11},
                            {"Base ICMS:", edtBaseCalc, 11},
                            {"Alíquota:", edtICMS, 8},
                            {"Valor ICMS:", edtVAliqICMS, 10},
                            {"Perc. Diferimento(%):", edtPercDiferimento, 14},
                            {"Valor Diferimento:", edtValorDiferimento, 12},
                            ItemDeTela::folga()}),
                   EmLinha({{"Reduc. BC ICMS ST:", edtReducBcIcmsST, 14},
                            {"Base ST:", edtBaseST, 11},
                            {"Alíquota:", edtAliqST, 9},
                            {"Valor ST:", edtValorST, 10},
                            {"MVA S.T.:", edtMvaST, 10},
                            {"Valor FCP ST:", edtValorFcpStItem, 10},
                            ItemDeTela::folga()}),
                   EmLinha({{"Valor IPI:", edtVIPI, 9},
                            {"Alíq. do IPI:", edtAliqIPI, 9},
                            {"Valor PIS:", edtvPIS, 9},
                            {"Valor COFINS:", edtVCofins, 9},
                            {"Valor ICMS Deson.:", edtValor_icmsDeson, 12},
                            {"Motivo Deson. ICMS :", edtMotivoDeson, 27},
                            ItemDeTela::folga()}),
               }),
        aplicacao,
    });
    // The group is hidden but its fields still exist, so tributosDeVenda() can read them in either
    // case.
    aplicacao->setVisible(m_comAplicacaoEmVenda);
    boxLocalDep->setVisible(comLocal);
    // Tab passes over the subtotal, which takes a click to reach, because changing it changes the
    // unit price.
    edtSubtotal->setFocusPolicy(Qt::ClickFocus);
    lblPrecoFator2->setToolTip("Preço Fatorizado");
    fisco_CarregaComboTributo(edtTribSai);
    pnlCstSugestao->setText("Subst. Tributária");
    pnlCstSugestao->hide();
}

void TFormCompraRecebtoEditarItens::ligaCampos()
{
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    // textEdited comes only from the user's typing, not from text set by code, so showing a
    // product does not forget it. Once forgotten, edtCodigoExit has to search again.
    aoSinal(edtCodigo, &QLineEdit::textEdited, [this] { m_produto = {}; });
    for (TEditNum* edit : {edtQuant, edtUnitario, edtDesc, edtFator, edtOutros, edtFrete, edtSeguro})
        aoSair(edit, [this] { edtQuantExit(); });
    aoMudar(boxTipoDescItem, [this] {
        // The number typed means something else in the other mode, so 10 as an amount must not
        // turn into 10%.
        edtDesc->SetValor(0);
        edtQuantExit();
    });
    aoSair(edtSubtotal, [this] { edtSubtotalExit(); });
    aoSair(edtValorST, [this] { edtValorSTExit(); });
    aoSair(edtCFOPItem, [this] { ConfereCfopDoFornecedor(edtCFOPItem->texto(), m_ufDoFornecedor); });
    // These fields also check the tax code on leaving, while the next group only calculates again.
    for (QWidget* edit : QWidgetList{edtCST, edtBaseCalc, edtICMS, edtMvaST, edtAliqIPI, edtPercDiferimento})
        aoSair(edit, [this] { edtCSTExit(); });
    for (TEditNum* edit : {edtBaseST, edtAliqST, edtVIPI})
        aoSair(edit, [this] { mostraCalculos(); });
    aoEntrar(edtBaseCalc, [this] {
        // Entering the base proposes a value over the present one, selected so that typing
        // replaces it.
        edtBaseCalc->SetValor(BaseIcmsProposta(item()));
        edtBaseCalc->selectAll();
        mostraCalculos();
    });
    aoMudar(edtTribSai, [this] { edtTribSaiClick(); });
    aoSair(edtIcmVnd, [this] { SQL_Browser(Dados::tAliquota, {{"codigo", edtIcmVnd}, {"valor", edtAliqIcmVnd}}); });
}

void TFormCompraRecebtoEditarItens::FormShow()
{
    boxLocalDep->addItems(est_CarregaLocaisEstoque(BancoCentral()));
    // No location is chosen by default, so one missing from the line stays visibly missing.
    boxLocalDep->setCurrentIndex(-1);
    if (!m_original.local.isEmpty())
        ComboBoxLocate(boxLocalDep, m_original.local);
    // A line that already has a product keeps it, and the code is locked. The line's own sale
    // taxes are shown after mostraProduto, which has by then recorded the product's taxes for
    // comparison.
    if (const auto linha = m_original.codprod ? LinhaDoProduto(BancoCentral(), {m_original.codprod}) : std::nullopt) {
        m_produto = ProdutoDaLinha(*linha);
        mostraProduto();
        edtCodigo->setEnabled(false);
        if (!m_original.cstVenda.isEmpty())
            mostraTributosDeVenda(m_original.cstVenda, m_original.aliqVenda);
    }
    edtTribSaiClick();
    mostraCalculos();
    FocusPrin();
}

ItemDeCompra TFormCompraRecebtoEditarItens::item() const
{
    // Starts from the original so that members without a field, such as eanEmb and daNota, are not
    // lost.
    ItemDeCompra lido = m_original;
    lido.codprod = m_produto.codigo;
    lido.nome = edtNome->text().trimmed();
    for (const auto& [edit, campo] : m_valores)
        lido.*campo = edit->Valor();
    // In this mode the field holds an amount, and the line's member is a percentage, so it counts
    // as none until edtQuantExit converts it.
    if (boxTipoDescItem->currentIndex() == descontoEmValor)
        lido.desconto = 0;
    lido.cfop = edtCFOPItem->texto();
    lido.cst = edtCST->texto();
    lido.motivoDeson = edtMotivoDeson->currentText().section(u'-', 0, 0);
    // Neither codre nor its manual mark survives a reading: the line comes out without them even
    // if nothing else was changed.
    lido.codre.clear();
    lido.codreManual = false;
    const auto tributos = tributosDeVenda();
    // The line carries sale taxes only when they differ from the product's; otherwise it gets an
    // empty letter and rate 0. FormShow tests that empty letter to know whether to show the line's
    // own.
    std::tie(lido.cstVenda, lido.aliqVenda) = tributos == m_tributosDoProduto ? std::pair<QString, int>() : tributos;
    lido.local = boxLocalDep->currentText();
    lido.descComp = edtDescComp->texto();
    lido.partes = m_partes;
    // Two comparisons are made: with the line as it was, and with the line last shown, which
    // mostraCalculos keeps in m_exibido.
    return ComBaseAtualizada(m_exibido, ItemRevisado(m_original, lido));
}

void TFormCompraRecebtoEditarItens::mostraCalculos()
{
    // item() still reads the former m_exibido here, and only then is it replaced, so each reading
    // is compared with the one before.
    const ItemDeCompra linha = m_exibido = item();
    const bool inteira =
        m_produto.casasDecimais() == 0 && linha.fator == 1 && linha.quant == TruncToCurr(0, linha.quant);
    // The factor is typed after "2,5" thousands of bricks, and two decimals leave a point its thousands.
    if (const int casas = inteira ? 2 : 4; edtQuant->Decimais() != casas)
        edtQuant->SetDecimais(casas);
    // From here on the derived figures overwrite their fields, so a figure typed into one must
    // have been taken in by its own handler first.
    edtSubtotal->SetValor(linha.subtotal());
    // With no units the price shows 0, which avoids dividing by zero. Otherwise a subtotal of
    // 100.00 over 24 units shows 4.17.
    lblPrecoFator2->setText(
        CurrToStr2(linha.unidades() == 0 ? 0 : RoundToCurr(2, linha.subtotal() / linha.unidades())));
    // Written only when it differs, because on entry the text has just been selected and writing
    // it again would drop the selection.
    if (edtBaseCalc->Valor() != linha.baseIcms)
        edtBaseCalc->SetValor(linha.baseIcms);
    edtVAliqICMS->setText(CurrToStr2(linha.valorIcms()));
    edtValorST->SetValor(linha.valorSt());
    edtPercDiferimento->SetValor(linha.percDiferimento);
    edtPercDiferimento->setEnabled(linha.diferido());
    edtValorDiferimento->setText(CurrToStr2(linha.valorDiferimento));
    edtAliqIPI->setEnabled(linha.vIpi > 0);
}

void TFormCompraRecebtoEditarItens::mostraProduto()
{
    edtCodigo->SetInteiro(m_produto.codigo);
    edtUN->setText(m_produto.un);
    // Code 0 gets an empty record, so the fields do not go on showing the product before it.
    const tEstoque cadastro = m_produto.codigo ? CarregaEstoque(BancoCentral(), m_produto.codigo) : tEstoque();
    const QStringList tipos = TiposDeItem().filter(cadastro.tipo + " - ");
    // The full description needs exactly one match. With none or several, as an empty type may
    // give, the bare type is shown.
    getTipoProd->setText(tipos.size() == 1 ? tipos.first() : cadastro.tipo);
    mostraTributosDeVenda(cadastro.icmsSai, cadastro.aliquota);
    // Read back from the fields, not from the record, so that item() later compares two values
    // made in the same way.
    m_tributosDoProduto = tributosDeVenda();
}

void TFormCompraRecebtoEditarItens::mostraTributosDeVenda(const QString& letra, int aliquota)
{
    ComboBoxLocate(edtTribSai, fisco_CheckDescTributo(letra));
    edtIcmVnd->SetInteiro(aliquota);
    PreencheBusca(Dados::tAliquota, {{"codigo", edtIcmVnd}, {"valor", edtAliqIcmVnd}});
}

std::pair<QString, int> TFormCompraRecebtoEditarItens::tributosDeVenda() const
{
    const QString letra = fisco_CheckCodTributo(edtTribSai->currentText());
    // Rate 0 for the other letters keeps a code left in the hidden field from making two equal
    // choices look different.
    return {letra, letra == SituacaoTributaria::tributada ? edtIcmVnd->inteiro() : 0};
}

void TFormCompraRecebtoEditarItens::edtCodigoExit()
{
    // Looking it up again by its code would lose the package or size that came with its barcode.
    if (m_produto.codigo != 0 && edtCodigo->texto() == QString::number(m_produto.codigo))
        return;
    m_produto = PesquisaProdutoDeCompra(BancoCentral(), edtCodigo->texto()).value_or(b_CheckCadEstoque());
    // The lots and sizes collected belonged to the former product.
    m_partes = {};
    mostraProduto();
    if (m_produto.codigo == 0)
        Foca(edtCodigo);

    const bool indexado = tConfig::EstIndexador() && m_produto.codIndexador > 0;
    edtNome->setText(m_produto.nome + (indexado ? " [" + m_produto.nomeIndexador + "]" : QString()));
    // The product found may have its package's unit.
    const bool embalagem = m_produto.fatorEan != 1
        && !NaMedidaDoProduto(m_original.un, CarregaEstoque(BancoCentral(), m_produto.codigo).un);
    // Set before the next steps, since both item() and embalagemLida() read the barcode from
    // m_original.
    m_original.eanEmb = embalagem ? m_produto.ean : QString();
    // A package's barcode brings its own factor; otherwise one is proposed from the supplier and
    // the line as it now stands. Both members start equal.
    m_original.fator = m_original.fatorProposto =
        embalagem ? m_produto.fatorEan : FatoresPropostos(BancoCentral(), m_fornecedor, {item()}).first();
    if (embalagem)
        edtUN->setText(embalagemLida().un);
    edtFator->SetValor(m_original.fator);
    // A factor that came from the barcode is not to be typed over. confereMedida unlocks it if the
    // line turns out not to be by the package.
    edtFator->setReadOnly(embalagem);
    edtFator->setFocusPolicy(embalagem ? Qt::ClickFocus : Qt::StrongFocus);
    // An imported line that only lacked its product keeps the invoice's figures.
    if (m_novo) {
        edtQuant->SetValor(m_produto.quant);
        // The product's cost is a piece's, and the invoice prices the box.
        edtUnitario->SetValor(m_produto.valorIndexador > 0 ? m_produto.valorIndexador
                                                           : m_produto.custo * m_original.fator);
    }
    mostraCalculos();
}

EmbalagemLida TFormCompraRecebtoEditarItens::embalagemLida() const
{
    return est_EmbalagemLida(BancoCentral(), {.codigo = m_produto.codigo, .ean = m_original.eanEmb});
}

void TFormCompraRecebtoEditarItens::confereMedida()
{
    const ItemDeCompra linha = item();
    const tEstoque cadastro = CarregaEstoque(BancoCentral(), linha.codprod);
    // The question only makes sense for a new line, read from a package's barcode, of a product
    // whose unit is a measure.
    if (!m_novo || linha.eanEmb.isEmpty() || MedidaDaUnidade(cadastro.un).isEmpty())
        return;
    // The price tells a box from a metre, and half a kilo's packet from a kilo. No invoice has part of one.
    const bool caro = linha.unitario * linha.unitario > cadastro.custo * cadastro.custo * linha.fator;
    // The dividing line is the cost times the square root of the factor. For a metre costing 10 in
    // boxes of 50 it is about 70.71: a price of 480 means the box, and 11 the metre. For a packet
    // of 0.5 at 10 a kilo it is about 7.07, and the lower price means the packet. Without a cost
    // the package is presumed, if the quantity is whole.
    const bool porEmbalagem =
        linha.quant == TruncToCurr(0, linha.quant) && caro == (linha.fator > 1 || cadastro.custo == 0);
    const QString quant = CurrToStr(linha.quant), un = embalagemLida().un;
    const QString pergunta = QString("%1 %2 de %3 %4 são %5 %4.\nA nota cobra por %2? Se cobra por %4, responda Não: "
                                     "entram %1 %4.")
                                 .arg(quant, un, CurrToStr(linha.fator), cadastro.un, CurrToStr(linha.unidades()));
    // The guess only chooses which question is asked. Yes keeps the package in either case.
    if (porEmbalagem ? PerguntaSimNao(pergunta) : PerguntaDefNao(pergunta))
        return;
    // Answered no, the line is by the measure: 3 boxes of 50 metres become 3 metres. The factor is
    // reset both here and in its field, because item() takes it from the field.
    m_original.eanEmb.clear();
    m_original.fator = m_original.fatorProposto = 1;
    // A name the user has changed is left alone.
    if (edtNome->text() == m_produto.nome)
        edtNome->setText(cadastro.nome);
    edtUN->setText(cadastro.un);
    edtFator->SetValor(1);
    edtFator->setReadOnly(false);
    edtFator->setFocusPolicy(Qt::StrongFocus);
    mostraCalculos();
}

void TFormCompraRecebtoEditarItens::edtQuantExit()
{
    if (boxTipoDescItem->currentIndex() == descontoEmValor && edtDesc->Valor() != 0) {
        // item() counts no discount in this mode, so the amount is applied to the line before any
        // discount.
        m_original = ComDesconto(item(), edtDesc->Valor());
        boxTipoDescItem->setCurrentIndex(descontoEmPercentual);
        // Written after the mode changes, since that change clears the field. The mode is then a
        // percentage, so the conversion is not done twice.
        edtDesc->SetValor(m_original.desconto);
    }
    ConfereDesconto(item());
    mostraCalculos();
}

void TFormCompraRecebtoEditarItens::edtSubtotalExit()
{
    // Only a subtotal that was changed goes back into the unit price. Merely passing through the
    // field leaves the price as it was.
    if (const ItemDeCompra linha = item(); edtSubtotal->Valor() != linha.subtotal()) {
        m_original = ComSubtotal(linha, edtSubtotal->Valor());
        edtUnitario->SetValor(m_original.unitario);
    }
    mostraCalculos();
}

void TFormCompraRecebtoEditarItens::edtValorSTExit()
{
    if (const ItemDeCompra linha = item(); edtValorST->Valor() != linha.valorSt()) {
        // The whole line is taken first, so that what the fields hold goes along with the typed ST
        // amount. That amount has no member in m_valores, and it reaches item() only through
        // m_original.
        m_original = linha;
        m_original.daNota.vSt = edtValorST->Valor();
    }
}

void TFormCompraRecebtoEditarItens::edtCSTExit()
{
    // Hidden before the checks, so that a refused code does not leave the hint of the one before.
    pnlCstSugestao->hide();
    mostraCalculos();
    QString explicacao;
    // A code that would be valid under the other regime points to the invoice's CRT, so the
    // message explains that instead of only refusing it.
    if (m_csosn && fisco_CodTributarioValido(edtCST->texto(), regimeComCst)) {
        explicacao =
            edtCST->texto() + " é um CST, e o CRT desta nota pede CSOSN. Feche o item com Esc e confira o CRT.";
    }
    if (!fisco_ValidaCodTributario(edtCST, m_csosn ? regimeSimples : regimeComCst, explicacao))
        throw Abortado();
    // Punctuation is ignored, but exactly three digits must remain.
    if (const QString digitos = soNumero(edtCST->text()); digitos.size() != 3)
        recusa(edtCST, "Código tributário é inválido: '" + digitos + "'.");
    pnlCstSugestao->setVisible(
        fisco_CstTributacao(edtCST->texto(),
                            {.operacao = OperacaoFiscal::Entrada, .regime = m_csosn ? regimeSimples : regimeComCst})
        == SituacaoTributaria::substituida);
}

void TFormCompraRecebtoEditarItens::edtTribSaiClick()
{
    AcessarVisible({edtIcmVnd, edtAliqIcmVnd},
                   fisco_CheckCodTributo(edtTribSai->currentText()) == SituacaoTributaria::tributada);
}

void TFormCompraRecebtoEditarItens::ProcessarRelat()
{
    // Moving the focus first makes the user leave a field still being typed in. The explicit call
    // below covers the discount and the figures even when the focus was already there.
    FocusPrin();
    edtQuantExit();
    ItemDeCompra linha = item();
    if (linha.codprod == 0)
        recusa(edtCodigo, "Favor informar o campo \"Código\".");
    VerificaEdits({edtQuant});
    // A free line may have no unit price; any other must have one.
    if (!linha.gratuito())
        VerificaEdits({edtUnitario});
    VerificaEdits({edtCST, edtFator, edtCFOPItem, {boxLocalDep, "Local do Depósito"}});
    confereMedida();
    // Read again because confereMedida may have changed the factor and dropped the barcode, which
    // the first reading still has.
    linha = item();
    // The multiple is checked in the product's units: 2 boxes of 12 count as 24.
    est_ValidaQuantMultipla({.multiplo = m_produto.multiplo, .quant = linha.unidades(), .avisa = true});
    MsgStatus({});
    // Kept in m_partes too, so that if the tax check below stops the save, the next reading by
    // item() still has them.
    linha.partes = m_partes = SolicitaLotesEGrades(BancoCentral(), linha, m_produto);
    ConfereImpostosDoItem(linha, m_csosn);
    // Set only after all the checks have passed, so m_resultado never receives a refused line.
    m_resultado = linha;
    conclui();
}

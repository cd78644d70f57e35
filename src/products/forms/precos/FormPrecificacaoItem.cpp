/*
 * Shows how the price of one product is made up and saves the cost, expense, margin and price
 * chosen for it. The constructor loads the product and its last purchase into m_calculo, lays out
 * the window and fills the fields; FormShow then writes the purchase and makes the first
 * calculation. From there on, leaving a field runs edtCustoExit, which feeds the values on screen
 * to m_calculo and redraws the minimum, suggested and present prices. Leaving the margin or
 * entering the price may also put a suggested price in edtVenda. ProcessarRelat hands the same
 * values over to be saved.
 */
#include "products/forms/precos/FormPrecificacaoItem.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/forms/Leitura.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Precos.h"

#include <QGridLayout>

namespace {

// A tax that does not apply shows dashes instead of its rate: "ICMS" with incide false gives "ICMS
// (--)".
QString tituloDoImposto(const QString& nome, bool incide, Currency aliquota)
{
    return nome + " (" + (incide ? CurrToStr2(aliquota) + "%" : "--") + ")";
}

} // namespace

TFormPrecificacaoItem::TFormPrecificacaoItem(const TelaPrecificacaoItem& tela)
    : TFormConfPreco("Precificação de Item")
    , m_salvaVenda(!tela.naoSalvarVenda)
    , m_vendaDigitada(tela.venda > 0)
    , m_calculo(BancoCentral())
{
    // Has to come before monta, because tabelaDePrecos reads the product's tax rates from
    // m_calculo for its column titles.
    m_calculo.CalculaPorUltimaCompra(tela.produto);
    const tEstoque& produto = m_calculo.GetEstoque();
    SetTitulo("[" + ComZeros(4, produto.codigo) + "] " + produto.nome, windowTitle());
    monta({
        quadroDaCompra(),
        quadroDoCusto(),
        Quadro("Preço de Venda",
               {EmLinha({{"Custo Base:", edtCusto}, {"Desp. Op.:", edtCustoFixo}, {"Mrg. Lucro:", edtLucro}}),
                tabelaDePrecos()}),
        boxArq,
    });
    // The option to send to the spreadsheet is offered only when this window saves the price and
    // costs are not kept per branch.
    boxArq->setHidden(!m_salvaVenda || tConfig::CompraCustoPorFilial());
    btnOK->SetRotulo("Salvar");
    edtCustoFixo->setToolTip("Despesa Operacional (%)");

    const PrecificacaoDoItem lida = PrecificacaoLida(m_calculo);
    edtCusto->SetDecimais(est_CasasDoCusto(lida.custo));
    edtCusto->SetValor(lida.custo);
    edtCustoFixo->SetValor(lida.despesaOp);
    edtLucro->SetValor(lida.margem);
    // A price brought by the caller wins over the recorded one; zero or less means that none was
    // brought.
    edtVenda->SetValor(tela.venda > 0 ? tela.venda : lida.venda);
    edtLucro->setEnabled(PodeAlterarMargem());
    // A zero cost locks both fields even for a user who may change costs; the next condition
    // reopens only the cost, and under its own permission.
    AcessarEnabled({edtCusto, edtCustoFixo}, PodeAlterarCusto() && edtCusto->Valor() > 0);
    // The registry, where a first cost needs no right of its own, leaves it to this window there.
    if (lida.custo == 0 && tConfig::CompraCustoPorFilial())
        edtCusto->setEnabled(PermiteCadastroEstoque());

    // Connected after the fields have been filled, so these handlers answer to the user and not to
    // the loading above.
    for (TEditNum* campo : {edtCusto, edtCustoFixo, edtVenda})
        aoSair(campo, [this] { edtCustoExit(); });
    aoSair(edtLucro, [this] { edtLucroExit(); });
    // Qt emits textEdited for the user's edits and not for setText, so a price that the window
    // itself proposes does not count as typed and can be proposed again.
    aoSinal(edtVenda, &QLineEdit::textEdited, [this] { m_vendaDigitada = true; });
    DefineMarcaDeDigitado(edtVenda, m_vendaDigitada);
    aoEntrar(edtVenda, [this] { edtVendaEnter(); });
}

// The values follow the order in which Composicao declares its pointers; all have the same type,
// so a swap would compile and show one part under another's title. The ICMS name comes whole
// because it does not follow the pattern of the rest: "Minimo" gives "edtPisMinimo", but its ICMS
// field is "edtIcmMinimo".
TFormPrecificacaoItem::Composicao TFormPrecificacaoItem::criaComposicao(const QString& nome, const QString& nomeDoIcms)
{
    return {valor("edtDespOp" + nome), valor(nomeDoIcms), valor("edtPis" + nome), valor("edtCofins" + nome),
            valor("edtLucro" + nome)};
}

void TFormPrecificacaoItem::Composicao::mostra(const ComposicaoDePreco& partes) const
{
    despesaOp->setText(CurrToStr2(partes.despesaOp, 4));
    icms->setText(CurrToStr2(partes.icms, 4));
    pis->setText(CurrToStr2(partes.pis, 4));
    cofins->setText(CurrToStr2(partes.cofins, 4));
    lucro->setText(CurrToStr2(partes.lucro));
}

// Only places the fields; mostraCompra writes their values when the window is shown.
QWidget* TFormPrecificacaoItem::quadroDaCompra()
{
    return Quadro("Última Compra, por Unidade",
                  {EmLinha({{"Nota:", edtNumero, 9},
                            {"Entrada:", edtDtEntrada},
                            {"Preço Item:", edtUnitario, 9},
                            {"Desconto:", edtDesconto, 9}}),
                   EmLinha({{"Outros:", edtOutros, 8},
                            {"Seguro:", edtSeguro, 8},
                            {"Frete:", edtFrete, 8},
                            {"IPI:", edtIPI, 8},
                            {"Subst. Tributária:", edtST, 11},
                            {"Valor do FCP ST:", edtFcpSt, 11},
                            {"Icms Desonerado: ", edtIcmsDeson, 12}})});
}

QWidget* TFormPrecificacaoItem::quadroDoCusto()
{
    QWidget* quadro = Quadro("Formação do Custo para Venda",
                             {EmLinha({{"Custo:", edtCustoLiq, 12},
                                       {"Crédito ICMS:", edtICMSCred, 12},
                                       {"Crédito PIS:", edtPisCred, 12},
                                       {"Crédito COFINS:", edtCofinsCred, 12},
                                       {"Custo Deduzido:", edtCustoDeduzido, 12}})});
    quadro->setObjectName("PnlFormacaoCusto");
    edtICMSCred->setEnabled(tPrecificacao::DeduzCreditoIcms());
    AcessarEnabled({edtPisCred, edtCofinsCred}, tPrecificacao::DeduzCreditoPisCofins());
    // With just one kind of credit deducted the frame stays, with the other kind disabled; it goes
    // away only when neither is deducted. mostraCompra writes to its fields in either case.
    if (!tPrecificacao::DeduzCreditoIcms() && !tPrecificacao::DeduzCreditoPisCofins())
        quadro->hide();
    return quadro;
}

// Builds a grid of a title row and three price rows. Titles and linhaDe must keep the same column
// order: name, price, expense, ICMS, PIS, COFINS, profit.
QLayout* TFormPrecificacaoItem::tabelaDePrecos()
{
    const auto rotulo = [this](const QString& nome, const QString& texto) {
        auto* novo = cria<TRotulo>(nome, texto);
        DefinePapel(novo, "rotulo");
        return novo;
    };
    const auto linhaDe = [](QWidget* nome, QWidget* preco, const Composicao& partes) {
        return QWidgetList{nome, preco, partes.despesaOp, partes.icms, partes.pis, partes.cofins, partes.lucro};
    };
    const tEstoque& produto = m_calculo.GetEstoque();
    const tPisCof& pisCof = produto.pisCof;
    // Only the last row has an eighth cell, the margin obtained, which is why the loop below asks
    // each row for its own size.
    const QWidgetList linhas[] = {
        {rotulo("lblTable", ""), rotulo("lblPrecoTable", "Preço"), rotulo("lblDespOpTable", "Despesa Op."),
         rotulo("lblIcmTable",
                tituloDoImposto("ICMS", produto.icmsSai == SituacaoTributaria::tributada, produto.vIcms)),
         rotulo("lblPisTable", tituloDoImposto("PIS", pisCof.aliqPis > 0, pisCof.aliqPis)),
         rotulo("lblCofinsTable", tituloDoImposto("COFINS", pisCof.aliqCofins > 0, pisCof.aliqCofins)),
         rotulo("lblLucroTable", "Lucro")},
        linhaDe(rotulo("lblVendaMinima", "Venda Mínima:"), edtVendaMinima, m_minimo),
        linhaDe(rotulo("lblSugerido", "Vnd.Sugerido:"), edtSugerido, m_sugerido),
        linhaDe(rotulo("lblVenda", "Venda:"), edtVenda, m_atual) << edtLucroVendaPer,
    };

    auto* tabela = new QGridLayout;
    tabela->setSpacing(6);
    for (int linha = 0; linha < std::ssize(linhas); ++linha) {
        for (int coluna = 0; coluna < linhas[linha].size(); ++coluna) {
            QWidget* celula = linhas[linha][coluna];
            // Counting from zero, columns 3 to 5 are ICMS, PIS and COFINS; inserting a column
            // before them means changing these limits.
            const bool deImposto = coluna >= 3 && coluna <= 5;
            if (deImposto && !tPrecificacao::ImpostosNoPreco()) {
                // The cell is hidden because no layout will place it. It still exists, so
                // Composicao::mostra can write to it without checking the setting.
                celula->hide();
                continue;
            }
            tabela->addWidget(celula, linha, coluna);
            // Titles and row names keep their natural width; only the value cells are made equal.
            if (linha > 0 && coluna > 0)
                celula->setFixedWidth(LarguraDe(edtVenda, 10));
        }
    }
    // With columns 0 to 7 in use, columnCount() is 8, an empty column that takes the spare width
    // and keeps the table together on the left.
    tabela->setColumnStretch(tabela->columnCount(), 1);
    return tabela;
}

void TFormPrecificacaoItem::FormShow()
{
    mostraCompra();
    // No field has been left yet, so the first calculation has to be asked for here or the price
    // table would open blank.
    edtCustoExit();
    // A purchase has settled the cost: what is left to choose is the price.
    if (!m_salvaVenda)
        Foca(edtVenda);
}

void TFormPrecificacaoItem::mostraCompra()
{
    const tCompra& compra = m_calculo.PegaCompra();
    // A purchase number below 1 means that the product has no recorded purchase. Only the number
    // and the entry date change for it; the amounts are written just the same.
    const bool comprado = compra.numero >= 1;
    edtNumero->setText(comprado ? ComZeros(6, compra.numero) : "--");
    edtDtEntrada->setText(comprado ? FormataData(compra.dtEntrada.date()) + " - " + compra.fornecedor : "Sem Registro");
    DefinePapel(edtDtEntrada, comprado ? "" : "alerta");

    const auto porUnidade = [&](Currency total) { return CurrToStr2(compra.porUnidade(total)); };
    // porUnidade takes totals, so the unit price is first multiplied by the quantity to go through
    // the same conversion as the other amounts.
    edtUnitario->setText(porUnidade(compra.quant * compra.unitario));
    edtDesconto->setText(porUnidade(compra.desconto));
    edtOutros->setText(porUnidade(compra.outros));
    edtSeguro->setText(porUnidade(compra.seguro));
    edtFrete->setText(porUnidade(compra.frete));
    edtIPI->setText(porUnidade(compra.ipi));
    edtST->setText(porUnidade(compra.st));
    edtFcpSt->setText(porUnidade(compra.fcp));
    edtIcmsDeson->setText(porUnidade(compra.icmsDeson));
    edtICMSCred->setText("(-) " + porUnidade(compra.creditoIcms));
    edtPisCred->setText("(-) " + porUnidade(compra.creditoPis));
    edtCofinsCred->setText("(-) " + porUnidade(compra.creditoCofins));
    // Despite its name, edtCustoLiq shows the cost before the credits; custoLiquido goes to
    // edtCustoDeduzido.
    edtCustoLiq->setText(est_TextoDoCusto(compra.custo));
    edtCustoDeduzido->setText(est_TextoDoCusto(compra.custoLiquido));
}

// Starts from the formation of the recorded product, so whatever is not on screen keeps its
// recorded value, and replaces only cost, expense, margin and price. Everything calculated on
// screen is rewritten here, so code that changes one of those four fields must call it afterwards.
void TFormPrecificacaoItem::edtCustoExit()
{
    FormacaoDePreco formacao = FormacaoDoProduto(m_calculo.GetEstoque());
    formacao.custo = edtCusto->Valor();
    formacao.despesaOp = edtCustoFixo->Valor();
    formacao.margem = edtLucro->Valor();
    formacao.venda = venda();
    m_calculo.Calcula(formacao);

    edtVendaMinima->setText(est_TextoDoCusto(m_calculo.PegaPrecoMinimo().preco));
    edtSugerido->setText(CurrToStr2(m_calculo.PegaPrecoSugerido().preco));
    m_minimo.mostra(m_calculo.PegaPrecoMinimo());
    m_sugerido.mostra(m_calculo.PegaPrecoSugerido());
    const ComposicaoDePreco& atual = m_calculo.PegaPrecoAtual();
    m_atual.mostra(atual);

    // When cost and profit add up to zero the markup is not used and the margin obtained shows as
    // zero.
    const Currency obtida = atual.custo + atual.lucro == 0 ? Currency() : atual.markup;
    edtLucroVendaPer->setText(CurrToStr2(obtida, 4) + "%");
    // Marks the margin obtained when the price yields less than was asked: 30 asked and 25
    // obtained is marked, 30 and 30 is not.
    DefinePapel(edtLucroVendaPer, formacao.margem > obtida ? "alerta" : "");
}

void TFormPrecificacaoItem::edtLucroExit()
{
    // The suggested price read below must already reflect the new margin.
    edtCustoExit();
    // Whoever gives a purchased product its first margin means the price that it makes, unless that is a lower one.
    if (m_salvaVenda || m_vendaDigitada || m_calculo.GetEstoque().lucro != 0)
        return;
    const Currency sugerida = RoundToCurr(2, m_calculo.PegaPrecoSugerido().preco);
    // Compares with the recorded price, not with the one on screen. With 12.00 recorded, a
    // suggestion of 15.00 is taken and one of 9.00 gives way to 12.00; taking the margin back to
    // zero also restores 12.00.
    const Currency atual = m_calculo.GetEstoque().venda;
    edtVenda->SetValor(edtLucro->Valor() > 0 ? std::max(sugerida, atual) : atual);
    // The price may have changed, so its composition is calculated a second time.
    edtCustoExit();
}

void TFormPrecificacaoItem::edtVendaEnter()
{
    // Without a margin the suggestion is the cost, and Enter would sell at it.
    if (edtVenda->Valor() != 0 || edtLucro->Valor() == 0)
        return;
    // Fills in only a price that is still zero, using the result of the latest calculation. The
    // text is then selected, so typing replaces the suggestion.
    edtVenda->SetValor(RoundToCurr(2, m_calculo.PegaPrecoSugerido().preco));
    edtVenda->selectAll();
    edtCustoExit();
}

QString TFormPrecificacaoItem::alertaDoPreco() const
{
    // Uses the price and cost on screen, so the warning concerns what is about to be saved.
    return VendaAbaixoDoCusto(venda(), edtCusto->Valor());
}

void TFormPrecificacaoItem::ProcessarRelat()
{
    // Checked before anything is written, so an excessive expense leaves the records as they were.
    if (edtCustoFixo->Valor() > maiorDespesaOp)
        recusa(edtCustoFixo, "Margem de Despesa Operacional não pode ser superior a 999%.");
    // The price is passed even when it is not to be saved; salvaVenda tells the two cases apart.
    GravaPrecificacao(BancoCentral(), m_calculo,
                      {.custo = edtCusto->Valor(),
                       .despesaOp = edtCustoFixo->Valor(),
                       .margem = edtLucro->Valor(),
                       .venda = venda(),
                       .salvaVenda = m_salvaVenda,
                       .comoSolicitacao = boxArq->isChecked()});
    conclui();
}

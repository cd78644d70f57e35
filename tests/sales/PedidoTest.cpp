/*
 * Follows orders through saving, reloading, closing and cancelling, and compares the rows that
 * each step leaves in the stock, credit, card and receivable tables. `vnd_GravaPedido` returns the
 * code that the other calls take; the first order of a test gets 1, and the inserted rows written
 * with a literal 1 depend on that. Rows are compared as text with their columns joined by a bar,
 * so the order of columns and the ORDER BY of each query are part of what is expected.
 */
#include "sales/Pedido.h"
#include "core/Configuracao.h"
#include "core/Motivo.h"
#include "finance/Cartao.h"
#include "finance/Credito.h"
#include "finance/CtrlFinanc.h"
#include "sales/Cancelamento.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/pedido/Fechamento.h"
#include "sales/support/TesteDeVendas.h"
#include "stock/Lancamento.h"

using testing::ElementsAre;

// Adds to the sales fixture a packaged order and two views of the stock tables.
class Pedido : public TesteDeVendas {
protected:
    /// Boxes of twelve of the product kept by lot, whose two lots hold 10 and 20.
    tve_Venda caixas(Currency quant, Currency desconto = 0)
    {
        GravaConfig({{"EST_LOTE", "TRUE"}, {"EstEmbalagemPorItem", "TRUE"}});
        // Makes 30 units in all, so two boxes (24) fit and three (36) fall 6 short.
        banco.ExecutaSQL("UPDATE estqt SET qtl = lote * 10, qtd = 0 WHERE codprod = 9");
        NovoItem item = ItemDe(9, quant, 10, {-desconto});
        item.fator = 12;
        item.un = "CX";
        tve_Venda venda = documento("PE", {item});
        venda.itens[0].eanEmb = "17899900000094";
        return venda;
    }

    // Lists the sale's stock movements in the order they were written. The pattern takes in both
    // VE and VE-, so reversed lines stay visible beside standing ones.
    QStringList razao(int venda)
    {
        return linhas(
            {"SELECT movto, codigo, lote, quant, info FROM razaloja WHERE processo = $1 AND movto LIKE 'VE%' ORDER BY chavepri",
             {QString::number(venda)}});
    }

    // The whole stock table in a fixed order, so that a copy taken before an operation can be
    // compared with one taken after it.
    QStringList saldos() { return linhas("SELECT codprod, lote, grade, cor, qtl, qtd FROM estqt ORDER BY 1, 2, 3, 4"); }
};

TEST_F(Pedido, BoxesAreTakenFromTheLotsThatExpireFirstAndReloadWithTheirTotal)
{
    // The 24 units empty lot 1 and take 14 from lot 2, so one typed line reloads as two. Their
    // total must still be 2 x 10 - 1 = 19, both as stored and when added up again.
    const int codigo = vnd_GravaPedido(banco, caixas(2, 1));
    EXPECT_THAT(razao(codigo), ElementsAre("VE|9|1|-10|", "VE|9|2|-14|"));
    tve_Venda lida = vnd_CarregaVenda(banco, codigo);
    EXPECT_EQ(lida.total, 19_rs);
    EXPECT_EQ(vnd_TotalizaVenda(lida), 19_rs);
    EXPECT_EQ(lida.itens[0].quantBase() + lida.itens[1].quantBase(), 24_rs);
}

TEST_F(Pedido, WhatNoLotCoversIsRefusedUnlessLotsMayGoNegative)
{
    const tve_Venda venda = caixas(3);
    EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, venda); }), Contem("Quantidade sem lote: 6"));
    EXPECT_THAT(linhas("SELECT codigo FROM venda"), ElementsAre());
    // With this on, the last lot takes the uncovered 6 on top of its 20 instead of the save being
    // refused.
    GravaConfig("Est_LoteNegativo", "TRUE");
    EXPECT_THAT(razao(vnd_GravaPedido(banco, venda)), ElementsAre("VE|9|1|-10|", "VE|9|2|-26|"));
}

TEST_F(Pedido, APackagedLineComesBackAsItWasSavedWhetherExternalOrNot)
{
    for (const char* posicao : {"A", "X"}) {
        tve_Venda venda = caixas(500, 7);
        // Product 8 stays on a single movement, so quantity, package and discount can be compared
        // field by field. An external order writes no movement at all, and the line must come back
        // the same without one: 500 x 10 - 7 = 4993.
        venda.itens[0].codProd = 8;
        venda.posicao = posicao;
        const int codigo = vnd_GravaPedido(banco, venda);
        EXPECT_EQ(razao(codigo).size(), venda.posicao == "X" ? 0 : 1);
        const tve_Itens item = vnd_CarregaVenda(banco, codigo).itens.value(0);
        EXPECT_EQ(std::tuple(item.quant, item.fator, item.un, item.unitario, item.descAcres, item.total),
                  std::tuple(500_rs, 12_rs, "CX", 10_rs, -7_rs, 4993_rs));
    }
}

TEST_F(Pedido, SavingAgainReturnsCancelledLinesAndKeepsOtherColumns)
{
    const int codigo = vnd_GravaPedido(banco, documento("PE", {ItemDe(1, 2, 10), ItemDe(2, 1, 20)}));
    // Stands for a column filled in elsewhere, which the second save must leave at 9.
    banco.ExecutaSQL("UPDATE at_pedido SET at_transport = 9");
    tve_Venda venda = vnd_CarregaVenda(banco, codigo);
    vnd_IncluiItem(venda, ItemDe(3, 1, 30));
    // Takes out the line of product 1. On saving, its movement is renamed VE- and a second one
    // brings the 2 units back, before the new line of product 3 is written. The total becomes 20 +
    // 30 = 50.
    ASSERT_TRUE(vnd_CancelaItem(banco, venda, 1, false));
    EXPECT_EQ(vnd_GravaPedido(banco, venda), codigo);
    EXPECT_THAT(razao(codigo), ElementsAre("VE-|1|0|-2|RET", "VE|2|0|-1|", "VE-|1|0|2|RET", "VE|3|0|-1|"));
    EXPECT_THAT(linhas("SELECT codoff, valor, at_transport FROM venda JOIN at_pedido USING (codigo)"),
                ElementsAre("1|50|9"));

    CancelaVenda(banco, codigo, 1, {});
    EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, venda); }), Contem("Cancelado"));
}

TEST_F(Pedido, WhoeverOrWhateverWasDeletedWhileItWasTypedIsNamedAndNothingSaved)
{
    tve_Venda pedido = documento("PE", {ItemDe(2, 1, 20)});
    pedido.pessoa.codigo = 4;
    // Changing the code makes the product as absent to the save as deleting it would. It is put
    // back before the next attempt, so that the customer is then the one thing missing.
    banco.ExecutaSQL("UPDATE estoque SET codigo = 9002 WHERE codigo = 2");
    EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, pedido); }),
                Contem("O código 2 já não está no cadastro de Produtos"));
    banco.executaRoteiro("UPDATE estoque SET codigo = 2 WHERE codigo = 9002; DELETE FROM cliente WHERE codigo = 4");
    EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, pedido); }),
                Contem("O código 4 já não está no cadastro de Pessoas"));
    EXPECT_THAT(linhas("SELECT codigo FROM venda"), testing::IsEmpty());
}

TEST_F(Pedido, EachLineLeavesItsOwnLocationAndGoesBackToIt)
{
    GravaConfig({{"MODATACADO", "TRUE"},
                 {"EST_ESTOQUEDEPOSITO", "TRUE"},
                 {"EST_QUANTLOC", "TRUE"},
                 {"AtPedirEstoqueDeBaixa", "TRUE"}});
    tve_Venda venda = documento("PE", {ItemDe(1, 2, 10), ItemDe(2, 1, 20)});
    venda.itens[0].localDep = "03.CAMARA";
    const int codigo = vnd_GravaPedido(banco, venda);
    CancelaVenda(banco, codigo, 1, {});
    EXPECT_THAT(linhas("SELECT codigo, quant, tipo, locdep FROM razaloja LEFT JOIN razalocdep USING (chavepri) "
                       "WHERE movto LIKE 'VE%' ORDER BY chavepri"),
                ElementsAre("1|-2|D|3", "2|-1|L|", "1|2|D|3", "2|1|L|"));
}

TEST_F(Pedido, AQuoteLoadsWithoutItsCancelledLinesAndFollowsItsOrder)
{
    banco.executaRoteiro(R"(
        INSERT INTO at_orcped (codigo, resp, planove, descacres, codfil) VALUES (5, 1, 2, -2, 1);
        INSERT INTO at_orcpedi (codigo, codprod, quant, unitario, posicao) VALUES (5, 1, 3, 10, 'A'), (5, 2, 1, 20, 'C'))");
    tve_Venda venda = vnd_CarregaOrcamento(banco, 5);
    EXPECT_EQ(std::tuple(venda.total, venda.condicao), std::tuple(28_rs, "P"));

    // Moves the quote's code into the link and leaves zero, so that the save creates a new order
    // instead of taking 5 for its own code. Through the link, cancelling the order also marks the
    // quote C.
    venda.vinculado = std::exchange(venda.codigo, 0);
    venda.operacao = "PE";
    const int codigo = vnd_GravaPedido(banco, venda);
    EXPECT_FALSE(ChecaVendaCancelada(banco, codigo));
    CancelaVenda(banco, codigo, 1, {});
    EXPECT_TRUE(ChecaVendaCancelada(banco, codigo));
    EXPECT_THAT(linhas("SELECT posicao, npedido FROM at_orcped"), ElementsAre("C|1"));

    // The same number 1 is given a reason under two tables; the order must read the one kept for
    // AT_PEDIDO.
    GravaMotivo(banco, {1, "DAVPRE", "DE OUTRO"});
    GravaMotivo(banco, {1, "AT_PEDIDO", "DESISTIU"});
    EXPECT_EQ(vnd_CarregaVenda(banco, codigo).motivo, "DESISTIU");
}

TEST_F(Pedido, CancellingPutsStockCreditAndReceivablesBackAndSparesASettlementOfTheSameNumber)
{
    const QStringList antes = saldos();
    const int venda = vnd_GravaPedido(banco, documento("CF", {ItemDe(1, 4, 10), ItemDe(2, 3, 20)}));
    ASSERT_EQ(venda, 1);
    // The first credit paid for this sale and must reopen with its 15. The other two are change:
    // coupon 77 is tied to the sale further down, so 02-000077 is cancelled even under another
    // customer, while 02-000001 merely repeats the sale's number and stays open.
    QuitaCreditoCliente(banco, NovoCreditoCliente(banco, {.cliente = 1, .valor = 15}), "1", 15);
    NovoCreditoCliente(banco, {.cliente = 2, .processo = "02-000077", .valor = 5}); // The sale changed hands since.
    NovoCreditoCliente(banco, {.cliente = 1, .processo = "02-000001", .valor = 5});
    const auto cartao = [&](int numero, int admc, Currency total) {
        LancaVendaCartao(banco, {.numero = numero, .data = Hoje(), .admc = admc, .total = total, .condicao = "1"});
    };
    // The 30 and the 12 share one receivable of 42, which drops to 12 when sale 1 leaves it. The 8
    // is in a receivable already paid, which stays as it is, though its card is cancelled too: 30
    // + 8 = 38 to reverse.
    cartao(1, 1, 30);
    cartao(2, 1, 12);
    cartao(1, 2, 8);
    // The receivable with 'F' in `fprocesso` and the RE movement belong to a settlement that is
    // also number 1. They must survive, whereas the receivables 11 and 12 and the VE movements of
    // the sale are cancelled.
    banco.executaRoteiro(R"(
        UPDATE receber SET posicao = 'PG', valorab = 0 WHERE codigo = 2;
        INSERT INTO receber (codigo, docto, valor, valorab, processo, fprocesso)
        VALUES (11, 'CH-1', 25, 25, 1, NULL), (12, 'CC-1', 27, 27, 1, NULL), (13, 'CH-9', 50, 50, 1, 'F');
        INSERT INTO recbo (codrec) VALUES (12), (13);
        INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 77, 1);
        INSERT INTO movpdv (movto, processo, ncaixa, especie, valor)
        VALUES ('RE', 1, 2, 'TC', -9), ('VE', 1, 2, 'CH', 25), ('VE', 1, 2, 'TC', -5))");

    // The second round shows that cancelling again reverses nothing twice and reports no card
    // amount.
    for (int vez = 0; vez < 2; ++vez) {
        EXPECT_EQ(CancelaVenda(banco, venda, 1, "DESISTIU").cartao, vez == 0 ? 38 : 0);
        EXPECT_EQ(saldos(), antes);
        EXPECT_THAT(linhas("SELECT posicao, valorab FROM credito ORDER BY codigo"),
                    ElementsAre("AB|15", "CA|5", "AB|5"));
        EXPECT_THAT(linhas("SELECT posicao, valor, valorab FROM receber ORDER BY codigo"),
                    ElementsAre("AB|12|12", "PG|8|0", "CA|25|25", "CA|27|27", "AB|50|50"));
        EXPECT_THAT(linhas("SELECT posicao FROM recbo ORDER BY codrec"), ElementsAre("C", "A"));
        EXPECT_THAT(linhas("SELECT posicao FROM icartao ORDER BY seq"), ElementsAre("C", "F", "C"));
        EXPECT_THAT(linhas("SELECT movto, motivo FROM movpdv ORDER BY chavepri"),
                    ElementsAre("RE|", "VE-|DESISTIU", "VE-|DESISTIU"));
    }
}

TEST_F(Pedido, CancellingTellsOfChangeAlreadySpentAndKeepsTheRestOfACancelledCreditBack)
{
    const int venda = vnd_GravaPedido(banco, documento("CF", {ItemDe(1, 4, 10)}));
    const int cancelado = NovoCreditoCliente(banco, {.cliente = 1, .valor = 50});
    QuitaCreditoCliente(banco, cancelado, "1", 20);
    // Only the credit of 50 exists yet, so the change created next is not marked. Of the cancelled
    // credit the sale used 20, and just those reopen, not the other 30. Of the change of 5, sale 9
    // spent 3, which the operator is told about, and the remaining 2 are cancelled.
    banco.ExecutaSQL("UPDATE credito SET posicao = 'CA'");
    QuitaCreditoCliente(banco, NovoCreditoCliente(banco, {.cliente = 1, .processo = "02-000001", .valor = 5}), "9", 3);
    // No administrator was told of this card.
    banco.ExecutaSQL("INSERT INTO movpdv (movto, processo, ncaixa, especie, valor) "
                     "VALUES ('VE', 1, 2, 'TC', -5), ('VE', 1, 2, 'CT', 500)");

    AvisaValoresAEstornar({.numero = venda}, CancelaVenda(banco, venda, 1, {}));
    EXPECT_TRUE(operador.viu("Estorne o cartão de R$ 500,00."));
    EXPECT_TRUE(operador.viu("já usou R$ 3,00 do troco"));
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM credito ORDER BY codigo"), ElementsAre("AB|20", "CA|2"));
}

TEST_F(Pedido, CancellingAsksForTheChequesThatTheShopStillHolds)
{
    const int venda = vnd_GravaPedido(banco, documento("PE", {ItemDe(1, 1, 1650)}));
    ChequeDoPedido guardado, depositado;
    guardado.valor = 1650 - 200;
    depositado.valor = 200;
    guardado.vencto = depositado.vencto = Hoje();
    FechamentoPedido(banco, venda)
        .ProcessaFechamento({.valores = {{"CH", 1650}}, .cheque = {.valor = 1650, .cheques = {guardado, depositado}}});
    // The cheque of 200 counts as paid and is no longer there to hand back, which leaves 1650 -
    // 200 = 1450.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG', valorab = 0 WHERE valor = 200");
    AvisaValoresAEstornar(DocumentoDaVenda(banco, venda), CancelaVenda(banco, venda, 1, {}));
    EXPECT_TRUE(operador.viu("O pedido nº 1 foi cancelado.\nDevolva ao cliente os cheques: R$ 1.450,00."));
}

TEST_F(Pedido, WhatTheTillsNeedIsLockedBeforeTheProductsAndOnlyOnceTheseAreFree)
{
    const auto travas = [&](const std::function<void()>& ato) {
        // Runs an action and notes which markers its SQL contains. Only the first appearance of
        // each is kept, so a later repeat goes unseen. The callback writes to the local `ordem`
        // and therefore has to be cleared before this returns.
        QStringList ordem;
        banco.aoExecutar = [&](const QString& instrucao) {
            for (const char* trava : {"BEGIN", "usp_TravaProdutos", "ROLLBACK", "usp_PegaNumero", "FROM icartao"}) {
                if (instrucao.contains(trava))
                    ordem << trava;
            }
        };
        ato();
        banco.aoExecutar = {};
        ordem.removeDuplicates();
        return ordem;
    };
    int venda = 0;
    EXPECT_THAT(travas([&] { venda = vnd_GravaPedido(banco, documento("PE", {ItemDe(1, 4, 10)})); }),
                ElementsAre("usp_TravaProdutos", "BEGIN", "usp_PegaNumero"));
    GravaConfig("Ecf_ProdAuto", "TRUE");
    EXPECT_THAT(travas([&] {
                    FechamentoPedido(banco, venda)
                        .ProcessaFechamento({.valores = {{"CC", 40}}, .carteira = {.parcelas = {{Hoje(), 40, 1}}}});
                }),
                ElementsAre("usp_TravaProdutos", "BEGIN", "usp_PegaNumero"));
    LancaVendaCartao(banco, {.numero = venda, .data = Hoje(), .admc = 1, .total = 40, .condicao = "1"});
    // Here the product locks are first taken in a transaction that is rolled back, and the cards
    // are read after that. Statements beyond these four are not compared.
    EXPECT_THAT(travas([&] { CancelaVenda(banco, venda, 1, {}); }).first(4),
                ElementsAre("BEGIN", "usp_TravaProdutos", "ROLLBACK", "FROM icartao"));
}

TEST_F(Pedido, ACardBatchWhosePaymentIsUndoneIsOwedWithoutTheSaleCancelledMeanwhile)
{
    // Two sales of 50 make one receivable of 100. After a payment of 30, cancelling one leaves 50
    // with 20 open; after 60 nothing is open; a receivable paid in full keeps its 100. Undoing the
    // payment must end in all three cases at 50 owed, the share of the remaining sale, and not at
    // the amount from before the cancellation.
    const struct {
        Currency pago;
        const char* semAVenda;
    } casos[] = {{30, "AB|50|20"}, {60, "PG|50|0"}, {100, "PG|100|0"}};
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.semAVenda);
        // Each round expects a single receivable, so the one from the round before has to go.
        banco.ExecutaSQL("DELETE FROM receber");
        const int venda = vnd_GravaPedido(banco, documento("CF", {ItemDe(1, 5, 10)}));
        for (const int numero : {venda, venda + 100})
            LancaVendaCartao(banco, {.numero = numero, .data = Hoje(), .admc = 1, .total = 50, .condicao = "1"});
        const auto lote = [&] { return linhas("SELECT posicao, valor, valorab FROM receber"); };

        tCtrlFinanc administradora(banco);
        administradora.Extrato(banco.escalar("SELECT resp FROM receber").inteiro(), "AB", Hoje());
        administradora.SelecionaItem(administradora.itens().first().codigo, true);
        const int pagamento = administradora.Quitar({.dinheiro = caso.pago});
        CancelaVenda(banco, venda, 1, {});
        EXPECT_THAT(lote(), ElementsAre(caso.semAVenda));
        administradora.Estorna(pagamento, TipoFinanc::Receber);
        EXPECT_THAT(lote(), ElementsAre("AB|50|50"));
    }
}

TEST_F(Pedido, CancellingReversesEveryOrderedItemManifestAndOpenDelivery)
{
    const int venda = vnd_GravaPedido(banco, caixas(2));
    // One ordered item per lot, so both the 10 and the 14 units must be reversed. The order's 20
    // leaves manifests 1 and 2 (100 to 80, 50 to 30) but not 3, which is already cancelled. The
    // open delivery 7 is cancelled and taken off its manifest, while 8, in position F, keeps its
    // place.
    banco.executaRoteiro(R"(
        INSERT INTO estencomenda (codigo, processo, razaloja, codprod, quant)
        SELECT lote, 1, chavepri, codigo, -quant FROM razaloja WHERE movto = 'VE';
        INSERT INTO davpre (codigo, nvenda) VALUES (1, 1);
        INSERT INTO entrega (codigo, davpre, posicao) VALUES (7, 1, 'A'), (8, 1, 'F');
        INSERT INTO at_rneio (codigo, valor, posicao) VALUES (1, 100, 'A'), (2, 50, 'A'), (3, 20, 'C');
        INSERT INTO at_rneioi VALUES (1, 1, 'P'), (2, 1, 'P'), (3, 1, 'P'), (1, 7, 'E'), (1, 8, 'E'))");
    CancelaVenda(banco, venda, 1, {});
    EXPECT_THAT(linhas("SELECT processo, lote, quant FROM razaloja WHERE movto = 'EN-' ORDER BY 1"),
                ElementsAre("1|1|-10", "2|2|-14"));
    EXPECT_THAT(linhas("SELECT valor FROM at_rneio ORDER BY codigo"), ElementsAre("80", "30", "20"));
    EXPECT_THAT(linhas("SELECT codigo, pedido FROM at_rneioi ORDER BY 1"), ElementsAre("1|8", "3|1"));
    EXPECT_THAT(linhas("SELECT posicao FROM entrega ORDER BY codigo"), ElementsAre("C", "F"));
}

TEST_F(Pedido, ACancellationThatFailsNamesItsStepAndChangesNothing)
{
    const int venda = vnd_GravaPedido(banco, documento("PE", {ItemDe(1, 4, 10)}));
    // Makes a step of the cancellation fail, to show that the stock and the order are then left as
    // they were.
    banco.ExecutaSQL("DROP TABLE venda_ent");
    EXPECT_THROW(CancelaVenda(banco, venda, 1, {}), ErroSQL);
    EXPECT_TRUE(operador.viu("Processo:  Cancelamento de Entregas do Caixa"));
    EXPECT_EQ(razao(venda).size(), 1);
    EXPECT_EQ(vnd_CarregaVenda(banco, venda).cancelado, "");
}

TEST_F(Pedido, TheReprintHidesSurchargesInTheUnitPriceAndTheRankingSkipsCancelledSales)
{
    GravaConfig("PdvOcultarAcresReimprimirVenda", "TRUE");
    // 4 x 10 plus 2 is 42, so with the surcharge hidden the unit price prints as 10.50.
    tve_Venda venda = documento("CF", {ItemDe(1, 4, 10, {2})});
    vnd_GravaPedido(banco, venda);
    venda.pessoa = {};
    const int cancelada = vnd_GravaPedido(banco, venda);
    CancelaVenda(banco, cancelada, 1, {});

    ImprimeImagemVenda(banco, cancelada);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("CANCELADO"), Contem("10,50"), Contem("Subtotal:  42,00")));
    RelatMaioresConsumidores(banco, 1, Hoje(), Hoje());
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("1 - MARIA"), Contem("4,000"), testing::Not(Contem("8,000"))));

    // Moves the sale's `ocorrido` nine days before its `data`; the ranking for that earlier day
    // must find it.
    banco.ExecutaSQL("UPDATE razaloja SET ocorrido = data - interval '9 days' WHERE movto = 'VE'");
    RelatMaioresConsumidores(banco, 1, Hoje().addDays(-9), Hoje().addDays(-9));
    EXPECT_THAT(impressos.texto(), Contem("1 - MARIA"));
}

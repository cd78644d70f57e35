/*
 * Checks what can be done to an order from the list: cancelling it, changing its nature, customer
 * or branch, printing its boletos, confirming external orders and exporting lines. Helpers bring
 * an order to a starting state, and the tests compare rows, stock and messages after the action.
 * The operator is scripted: a release, reason, choice or answer is queued before the call that
 * asks for it. Expected figures rely on a stock of 100 of product 2 and on order numbers that
 * start at 1 in each test.
 */
#include "billing/AcoesDoPedido.h"
#include "billing/FechamentoEmLote.h"
#include "billing/NFeDoPedido.h"
#include "billing/PedidosExternos.h"
#include "billing/support/TesteDeFaturamento.h"
#include "core/ArquivoDeTexto.h"
#include "finance/boleto/Boletos.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "sales/Devolucao.h"
#include "sales/pedido/Fechamento.h"
#include "sales_list/AlteracaoDaVenda.h"
#include "support/OutroProcesso.h"
#include "support/ServidorLocal.h"
#include "support/SoTeclaEnter.h"

using testing::ElementsAre;
using testing::IsEmpty;

class AcoesDoPedido : public TesteDeFaturamento {
protected:
    // The queued release names order 0001, so this serves only the first order of a test. For
    // another order the title has to be queued by hand.
    void cancela(int venda)
    {
        operador.liberara("Cancelamento de Pedido de Venda n° 0001.", 1);
        operador.motivara("DESISTIU");
        CancelaPedido(banco, venda);
    }

    /// Five units come back for store credit.
    int devolve(int venda)
    {
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
        RegistraItemDevolucao(devolucao.itens.first(), 5);
        // The order charges 950 for 50 units, which is 19 each, so five units give a credit of 5 ×
        // 19 = 95.
        return FinalizaDevolucao(banco, devolucao, {.credito = 95});
    }

    // Billing creates the three receivables, and the batch closing then moves the order to
    // position F. The receivables stay open, so a test can see whether an action cancels or keeps
    // them.
    int fechado()
    {
        const int venda = emBoleto();
        FaturaPedido(banco, venda);
        FechaPedidosEmLote(banco, LePedidosDoLote(banco, {venda}));
        return venda;
    }

    int externo(int cliente, const Ajuste& ajusta = {})
    {
        // The order is worth 3 × 20 = 60. The adjustment runs last, so a case can override the
        // customer's data and the position set here.
        return gravaPedido({ItemDe(2, 3, 20)}, [&](tve_Venda& pedido) {
            vnd_CarregaCliente(banco, pedido, cliente);
            pedido.posicao = "X";
            if (ajusta)
                ajusta(pedido);
        });
    }
};

TEST_F(AcoesDoPedido, CancellingAClosedOrderUndoesItsReturnsAndItsChangeButNoSettlement)
{
    const int venda = fechado();
    quitacaoHomonima(venda);
    // Of the three returns the first is already undone, so the cancellation meets a cancelled
    // return as well as two that stand.
    CancelaDevolucao(banco, devolve(venda));
    devolve(venda);
    devolve(venda);
    // One credit refers to this order and the other to order 2. Only the first may fall with the
    // cancellation, which is why the 8 is what remains.
    NovoCreditoCliente(banco, {.cliente = 4, .processo = ReferenciaDoPedido(1), .valor = 7});
    NovoCreditoCliente(banco, {.cliente = 4, .processo = ReferenciaDoPedido(2), .valor = 8});

    cancela(venda);
    EXPECT_THAT(posicoes(), ElementsAre("C"));
    EXPECT_EQ(saldo(2), 100);
    // The three instalments turn CA. The last row, from quitacaoHomonima, carries the same process
    // number and must still stay AB.
    EXPECT_THAT(linhas("SELECT posicao FROM receber ORDER BY codigo"), ElementsAre("CA", "CA", "CA", "AB"));
    EXPECT_THAT(linhas("SELECT valor FROM credito WHERE posicao <> 'CA'"), ElementsAre("8"));
    EXPECT_EQ(vnd_CarregaVenda(banco, venda).motivo, "DESISTIU");
    EXPECT_FALSE(operador.viu("Boletos cancelados"));
    EXPECT_EQ(falhaDe([&] { CancelaPedido(banco, venda); }), "Registro já cancelado.");
}

TEST_F(AcoesDoPedido, ASpentReturnRefusesTheCancellationAndCancelledBoletosAreToldOf)
{
    const int venda = fechado();
    devolve(venda);
    // Spending 10 of the second return's 95 means that this credit can no longer be taken back
    // whole.
    QuitaCreditoCliente(banco, CreditoDaDevolucao(banco, devolve(venda)), "77", 10);
    EXPECT_THAT(falhaDe([&] { cancela(venda); }), Contem("O que ainda não voltou, receba no caixa"));
    EXPECT_THAT(posicoes(), ElementsAre("F"));
    // 100 less the 50 sold, plus two returns of 5, is 60: the refused cancellation moved no stock.
    EXPECT_EQ(saldo(2), 60);

    // With the full balance of the credits restored, the same order can be cancelled, this time
    // with boletos to report.
    banco.ExecutaSQL("UPDATE credito SET valorab = valor");
    tBoletos(banco).GeraBoletosProcesso(1, venda);
    cancela(venda);
    EXPECT_THAT(ultimaMensagem(), Contem("informe a ele o cancelamento"));
}

TEST_F(AcoesDoPedido, OnlyMoneyThatWasGivenBackIsToldOfWhenItsOrderIsCancelled)
{
    const int descontada = gravaPedido({ItemDe(2, 10, 20)}), paga = emBoleto();
    FaturaPedido(banco, paga);
    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG', valorab = 0");
    // In the first order the return lowers what is still to be paid, from 10 × 20 = 200 to 160, so
    // no money goes back. The second was settled in full before its return, so the customer
    // receives 2 × 19 = 38.
    for (const auto& [venda, pago] : {std::pair(descontada, ValoresPorEspecie{{"DN", 160}}), {paga, {{"CC", 950}}}}) {
        FechamentoPedido fechamento(banco, venda);
        fechamento.devolve({.codProd = 2, .quant = 2});
        fechamento.ProcessaFechamento({.valores = pago});
    }
    cancela(descontada);
    EXPECT_FALSE(operador.viu("o cliente já recebeu"));
    operador.liberara("Cancelamento de Pedido de Venda n° 0002.", 1);
    operador.motivara("DESISTIU");
    CancelaPedido(banco, paga);
    EXPECT_TRUE(operador.viu("o cliente já recebeu R$ 38,00"));
}

TEST_F(AcoesDoPedido, WhoeverCancelsAnOrderIsToldOfItsCashAndOfGoodsAlreadyDelivered)
{
    // The 300 paid in advance and the 700 at the closing make up the price of 50 × 20 = 1000, and
    // the message must name the sum of both.
    const int venda = gravaPedido({ItemDe(2, 50, 20)}, [](tve_Venda& p) { p.entrada = 300; });
    FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"DN", 700}}});
    // This choice marks the goods as delivered, which is what brings the last line of the message.
    operador.escolhera("Status da Entrega", OpcaoEscolhida{2});
    operador.responde("Confirma atualização do status", true);
    AtualizaStatusDeEntrega(banco, {venda}, "N");
    cancela(venda);
    EXPECT_THAT(ultimaMensagem(),
                Contem("R$ 1.000,00 em dinheiro.\nSe devolver dinheiro da gaveta, registre uma \"Sangria\".\n"
                       "A mercadoria já foi entregue ao cliente."));
}

TEST_F(AcoesDoPedido, WhoeverCancelsAnOrderIsToldOfTheInvoiceThatStays)
{
    const int venda = emBoleto();
    // With a lot number but no nfe_sit, the note counts as sent and undecided. Setting nfe_sit to
    // A further down changes the question to the one for an authorised note.
    banco.ExecutaSQL("INSERT INTO fc_nf (codigo, numero, nfe_lot) VALUES (8, 101, 7)");
    banco.ExecutaSQL("INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, $1)", {venda});
    operador.responde("foi enviada e ainda pode ser autorizada", false);
    EXPECT_THROW(CancelaPedido(banco, venda), Abortado);
    banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = 'A'");
    operador.responde("A NF-e nº 000101, de " + FormataData(Hoje()) + ", está autorizada e continuará valendo", false);
    EXPECT_THROW(CancelaPedido(banco, venda), Abortado);

    banco.executaRoteiro("INSERT INTO movintc (codigo, tipo, nfvinculado) VALUES (55, 'E', 8)");
    // The document number ties these 4 units to the internal movement, which in turn is linked to
    // note 8. Cancelling the order would bring the same goods into stock a second time, and the
    // question has to say so.
    est_LancaEstoque(banco, {.codigo = 2, .movto = "MI", .docto = "55", .quant = 4});
    operador.responde("continuará valendo.\nA Movimentação Interna nº 55 já trouxe mercadoria de volta, que entrará "
                      "outra vez no estoque. Antes de cancelar, autorize a NF-e dela e estorne os itens "
                      "(Retaguarda, Estoque, Abrir Movimentação Interna, F3).\nDeseja continuar mesmo assim?",
                      false);
    EXPECT_THROW(CancelaPedido(banco, venda), Abortado);
    // Three questions were answered with no, and the order is as it was.
    EXPECT_THAT(posicoes(), ElementsAre("A"));
    // As F3 leaves it.
    banco.executaRoteiro("UPDATE razaloja SET movto = 'XX' WHERE movto = 'MI'");
    // The line break straight before "Deseja" proves that the paragraph on the internal movement
    // is gone once its stock entry is no longer MI.
    operador.responde("continuará valendo.\nDeseja", true);
    cancela(venda);
    EXPECT_THAT(posicoes(), ElementsAre("C"));
}

TEST_F(AcoesDoPedido, AnOrderTurnedIntoABonusBeforeItsClosingIsNoLongerCharged)
{
    // A supervisor is queued only where a release should be asked for, and 0 stands for a release
    // that names nobody. Without the argument, a release would find no answer in the script.
    const auto tornaBonus = [&](int venda, std::optional<int> supervisor = {}) {
        operador.escolhera("Alteração da Natureza do Pedido", OpcaoEscolhida{1});
        operador.responde("Confirma alteração da natureza do pedido?", true);
        if (supervisor)
            operador.liberara("Cancelamento de Débito", *supervisor);
        AlteraNatureza(banco, venda, "F");
    };
    const auto situacao = [&](int venda) {
        // Each row reads nature, receivable, boleto. The left join keeps receivables that have no
        // boleto, whose last part is then empty, as in "B|AB|".
        return linhas({"SELECT p.tipo, r.posicao, b.posicao FROM at_pedido p JOIN receber r ON r.processo = p.codigo "
                       "LEFT JOIN recbo b ON b.codrec = r.codigo WHERE p.codigo = $1 ORDER BY r.codigo",
                       {venda}});
    };
    const int faturado = emBoleto(), pago = emBoleto(), jaFechado = fechado();
    quitacaoHomonima(faturado);
    for (const int venda : {faturado, pago})
        FaturaPedido(banco, venda);
    tBoletos(banco).GeraBoletosProcesso(1, faturado);
    // One instalment of three is paid, so the change must be refused as a whole: the nature stays
    // F and the other two instalments stay AB.
    banco.ExecutaSQL("UPDATE receber SET valorab = 0, posicao = 'PG' WHERE processo = $1 AND parcela = 1", {pago});

    EXPECT_THAT(falhaDe([&] { tornaBonus(faturado, 0); }), Contem("Supervisor não informado"));
    tornaBonus(faturado, 1);
    // The three instalments fall together with their boletos, while the row from quitacaoHomonima,
    // listed last, stays open.
    EXPECT_THAT(situacao(faturado), ElementsAre("B|CA|C", "B|CA|C", "B|CA|C", Contem("B|AB")));
    EXPECT_THAT(falhaDe([&] { tornaBonus(pago, 1); }), Contem("já foram quitados"));
    EXPECT_THAT(situacao(pago), ElementsAre("F|PG|", "F|AB|", "F|AB|"));
    tornaBonus(jaFechado);
    // After the closing, the nature changes without any release, but the receivables stay open and
    // the customer still owes them.
    EXPECT_THAT(situacao(jaFechado), ElementsAre("B|AB|", "B|AB|", "B|AB|"));
}

TEST_F(AcoesDoPedido, ANewNatureIsNotTakenByEnterWhereItLeavesTheChargeOrTheInvoiceAsItWas)
{
    const auto fecha = [&](int venda) {
        FechamentoPedido fechamento(banco, venda);
        fechamento.ProcessaFechamento(fechamento.pagamentoInicial());
        return venda;
    };
    const auto comNota = [&](int venda) {
        EXPECT_NE(GerarNfe(banco, venda, false), 0) << ultimaMensagem().toStdString();
        return venda;
    };
    const auto faturado = [&](int venda) {
        FaturaPedido(banco, venda);
        return comNota(venda);
    };
    const QString simples = "Confirma alteração da natureza do pedido?",
                  naoCobra = "O pedido já foi fechado: isto não o cobra. Cancele-o (F3) e lance-o de novo.\n",
                  deve = "O débito do cliente continua.\n", pago = "Os R$ 20,00 já recebidos não serão devolvidos.\n",
                  nota = "A NF-e nº %1 continua como %2: cancele-a antes, em Retaguarda, Fiscal, Notas Fiscais (F8).\n",
                  cancela = "\nObs.: Os documentos a receber do pedido serão cancelados.";
    // Closed without an NF-e and then changed to faturamento, this order alone must bring the
    // reminder about closed orders that lack one.
    const int semNFe = fecha(gravaPedido({ItemDe(2, 1, 20)}, [](tve_Venda& p) { p.tipo = "O"; }));
    enum { faturamento, bonus, outros };
    // A braced list is evaluated in the order written, and the note numbers depend on it: the
    // fifth, sixth and seventh cases create notes 1, 2 and 3. Moving a case that calls comNota
    // changes the numbers that the questions must show. The eighth creates a note too, but its
    // change to outros brings no warning.
    const struct {
        int venda;
        int natureza;
        QString pergunta;
    } casos[] = {
        {bonificacao(), faturamento, simples},
        {fecha(bonificacao()), faturamento, naoCobra + simples},
        {fecha(bonificacao()), outros, naoCobra + simples},
        {fecha(bonificacao()), bonus, simples},
        {fecha(comNota(bonificacao())), faturamento, naoCobra + nota.arg(1).arg("Bonificação") + simples},
        {faturado(bonificacao()), faturamento, nota.arg(2).arg("Bonificação") + simples},
        {faturado(emBoleto()), bonus, nota.arg(3).arg("Venda") + simples + cancela},
        {faturado(emBoleto()), outros, simples},
        {semNFe, faturamento, simples},
        {fechado(), bonus, deve + simples},
        {fecha(gravaPedido({ItemDe(2, 1, 20)})), bonus, pago + simples},
    };
    for (const auto& [venda, natureza, pergunta] : casos) {
        SCOPED_TRACE(pergunta.toStdString());
        const QString antes = vnd_CarregaVenda(banco, venda).tipo;
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        enter.escolhera("Alteração da Natureza", OpcaoEscolhida{natureza});
        // This operator presses Enter and so takes the default. The bare question defaults to yes
        // and one that carries a warning or a consequence defaults to no, so the change goes
        // through only where the text is exactly the bare question.
        const bool aceita = pergunta == simples;
        if (aceita)
            AlteraNatureza(banco, venda, antes);
        else
            EXPECT_THROW(AlteraNatureza(banco, venda, antes), Abortado);
        EXPECT_THAT(enter.perguntas, ElementsAre(pergunta));
        EXPECT_EQ(enter.viu("Pedidos fechados sem NF-e"), venda == semNFe);
        // The letters stand in the order of the options, so option 1 picks B. After a refusal the
        // earlier nature must still be stored.
        EXPECT_EQ(vnd_CarregaVenda(banco, venda).tipo, aceita ? QString("FBO").mid(natureza, 1) : antes);
    }
}

TEST_F(AcoesDoPedido, GoodsThatWerePaidBecomeAGiftOnlyOnceASupervisorReadsWhatWasPaid)
{
    // The 5 paid in advance and the 15 at the closing are the R$ 20,00 that the release has to
    // name.
    const int venda = gravaPedido({ItemDe(2, 1, 20)}, [](tve_Venda& p) { p.entrada = 5; });
    FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"DN", 15}}});
    const auto tornaBonus = [&](int supervisor) {
        operador.escolhera("Alteração da Natureza do Pedido", OpcaoEscolhida{1});
        operador.responde("Confirma alteração da natureza do pedido?", true);
        operador.liberara("Bonificação de R$ 20,00 já recebidos do Pedido de Venda n° 0001.", supervisor);
        AlteraNatureza(banco, venda, "F");
    };
    EXPECT_THAT(falhaDe([&] { tornaBonus(0); }), Contem("Supervisor não informado"));
    EXPECT_EQ(vnd_CarregaVenda(banco, venda).tipo, "F");
    tornaBonus(1);
    const FechamentoPedido bonus(banco, venda);
    EXPECT_TRUE(bonus.bonificacao());
    // As a gift the order still shows its payment: 15 in DN beside 20 in goods, and the difference
    // of 5 is not taken for a discount.
    const PagamentoDoPedido pago = bonus.pagamentoInicial();
    EXPECT_EQ(std::tuple(pago.valores["DN"], pago.descAcres, bonus.totalEmItens()), std::tuple(15_rs, 0_rs, 20_rs));
}

TEST_F(AcoesDoPedido, WhateverTheListChangesStopsWhoeverHasTheOrderOpen)
{
    // The orders are external because the branch can be changed only on those. The first entry
    // moves customer 4 to 1. The second keeps customer 4, so a change of seller must be enough to
    // be noticed.
    const std::function<void(int)> mudancas[] = {
        [&](int venda) { AlteraClienteEVendedor(banco, venda, {.cliente = 1, .vendedor = 1}); },
        [&](int venda) { AlteraClienteEVendedor(banco, venda, {.cliente = 4, .vendedor = 2}); },
        [&](int venda) { ReajustaDataDeEntrega(banco, venda, Hoje()); },
        [&](int venda) {
            operador.escolhera("Alteração da Natureza", OpcaoEscolhida{2});
            operador.responde("Confirma alteração", true);
            AlteraNatureza(banco, venda, "F");
        },
        [&](int venda) {
            operador.responde("Confirma alteração?", true);
            AlteraFilialPedExterno(banco, venda, 2);
        },
    };
    for (const auto& muda : mudancas) {
        const int venda = externo(4);
        // This copy stands for the order as another user opened it before the change. Saving it
        // has to fail, or it would overwrite what the list has just written.
        const tve_Venda aberto = vnd_CarregaVenda(banco, venda);
        muda(venda);
        EXPECT_THAT(falhaDe([&] { vnd_GravaPedido(banco, aberto); }), Contem("foi alterado por")) << venda;
    }
}

TEST_F(AcoesDoPedido, AnOrderWhoseNatureKeepsBoletosOutGetsNoneFromTheListEitherAndItIsToldWhy)
{
    GravaConfig("NaoPermiteBoletoPedOutros", "TRUE");
    const int venda = emBoleto([](tve_Venda& p) { p.tipo = "O"; });
    const QString porque = "Por ser de natureza \"Outros\", o pedido fica sem boleto.",
                  semBoletos = "Não existem boletos emitido para esse pedido.\n" + porque;
    // The reason must be given at three stages: before billing, with the billing print-out, and
    // after the closing. At none of them may a row appear in recbo.
    EXPECT_EQ(falhaDe([&] { ImprimeBoletosDoPedido(banco, venda); }), semBoletos);
    FaturaPedido(banco, venda);
    operador.escolhera("Opções para Impressão", OpcaoEscolhida{2});
    operador.escolhera("Impressora", OpcaoEscolhida{1});
    ImprimeFaturamento(banco, {venda}, {});
    EXPECT_THAT(ultimaMensagem(), Contem(porque));
    FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"CC", 950}}});
    EXPECT_EQ(falhaDe([&] { ImprimeBoletosDoPedido(banco, venda); }), semBoletos);
    EXPECT_THAT(linhas("SELECT * FROM recbo"), IsEmpty());
}

TEST_F(AcoesDoPedido, AClosedOrdersMissingBoletosAreMadeAndABilledOnesStayWithBilling)
{
    // An order that is not closed gets no boletos from here. The advice depends on its state:
    // first to bill it, then to use the billing screen.
    const int faturado = emBoleto();
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, faturado); }), Contem("Fature-o antes"));
    FaturaPedido(banco, faturado);
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, faturado); }), Contem("F4, Faturamento, Ctrl+P"));
    // Swapping the two flags gives an order that is charged, but not by boleto. Each state it
    // passes through below must bring its own advice.
    const int emCarteira = emBoleto([](tve_Venda& p) { std::swap(p.pagtoBo, p.pagtoCc); });
    EXPECT_THAT(falhaDe([&] { VisualizaCarneDoPedido(banco, emCarteira); }), Contem("Fature-o antes"));
    FaturaPedido(banco, emCarteira);
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, emCarteira); }),
                Contem("\nPara ter boleto, feche o pedido (F8) e marque"));
    GravaConfig("EcfEmitirCarne", "TRUE");
    FaturaPedido(banco, emCarteira);
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, emCarteira); }), Contem("cancele o débito no extrato"));
    // With its receivables cancelled by a supervisor, the order can get boletos at the closing,
    // and the advice now includes the answer to give there.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE processo = $1", {emCarteira});
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, emCarteira); }),
                Contem("\nPara ter boleto, feche o pedido (F8), responda Sim e marque"));
    // Puts the receivables and the setting back, so that the batch closing finds them open.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'AB', codsup = 0 WHERE processo = $1", {emCarteira});
    GravaConfig("EcfEmitirCarne", "");
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {emCarteira}));
    EXPECT_EQ(falhaDe([&] { ImprimeBoletosDoPedido(banco, emCarteira); }),
              "Não existem boletos emitido para esse pedido.");

    const int venda = fechado();
    quitacaoHomonima(venda);
    banco.ExecutaSQL("UPDATE cliente SET at_banco = 1 WHERE codigo = 4");
    ImprimeBoletosDoPedido(banco, venda);
    EXPECT_EQ(impressos.registros.size(), 3);
    // One boleto is cancelled. The next call replaces it and prints all three again, so the
    // printed records go from 3 to 6, while recbo gains a single row and ends with three A and one
    // C.
    BoletoReceberAlterado(banco, {"codigo = $1", {RecebiveisDoPedido(banco, venda).first().codigo}});
    operador.mensagens.clear();
    ImprimeBoletosDoPedido(banco, venda);
    EXPECT_EQ(impressos.registros.size(), 6);
    EXPECT_THAT(operador.mensagens, IsEmpty());
    EXPECT_THAT(linhas("SELECT posicao, count(*) FROM recbo WHERE codrec <> 900 GROUP BY 1 ORDER BY 1"),
                ElementsAre("A|3", "C|1"));

    // Its customer pays by boleto, whatever its nature or the shop's rule became since.
    GravaConfig("NaoPermiteBoletoPedOutros", "TRUE");
    banco.ExecutaSQL("UPDATE at_pedido SET tipo = 'O' WHERE codigo = $1", {venda});
    BoletoReceberAlterado(banco, {"codigo = $1", {RecebiveisDoPedido(banco, venda).first().codigo}});
    ImprimeBoletosDoPedido(banco, venda);
    EXPECT_EQ(impressos.registros.size(), 9);
}

TEST_F(AcoesDoPedido, WhoeverHadBoletosBeforeHisOrdersNatureTookNoneIsToldHowToGetThemAgain)
{
    banco.ExecutaSQL("UPDATE cliente SET at_banco = 1 WHERE codigo = 4");
    const int venda = emBoleto([](tve_Venda& p) { p.tipo = "O"; });
    FaturaPedido(banco, venda);
    // The boletos are made before the rule is switched on. That sets this order apart from one
    // that never had any: although all of them are cancelled below, they can be made again after
    // the closing.
    tBoletos(banco).GeraBoletosProcesso(1, venda);
    GravaConfig("NaoPermiteBoletoPedOutros", "TRUE");
    BoletoReceberAlterado(banco, {"processo = $1", {venda}});
    EXPECT_THAT(falhaDe([&] { ImprimeBoletosDoPedido(banco, venda); }), Contem("F4, Faturamento, Ctrl+P"));

    FechamentoPedido fechamento(banco, venda);
    fechamento.ProcessaFechamento({.valores = {{"CC", 950}}});
    EXPECT_THAT(fechamento.avisoDosBoletos(), Contem("use Ctrl+B"));
    ImprimeBoletosDoPedido(banco, venda);
    EXPECT_EQ(impressos.registros.size(), 3);
}

TEST_F(AcoesDoPedido, CheckingExternalOrdersChangesNothingAndConfirmingOpensTheCleanOnesOnce)
{
    QStringList registro;
    // Takes the place of the text editor. It reads the report when asked to open it, and returns
    // true only if there was text, which tells the caller that the report was shown.
    DefineEditorDeTexto([&](const QString& arquivo) { return !(registro = LeLinhas(arquivo)).isEmpty(); });
    // A debt that is 40 days overdue holds back customer 1 and so the first order. The second
    // belongs to customer 4 and has no restriction.
    banco.ExecutaSQL(
        "INSERT INTO receber (codigo, resp, vencto, valor, valorab) VALUES (900, 1, current_date - 40, 5, 5)");
    const QList<int> vendas{externo(1), externo(4)};

    operador.responde("apenas verifica", true);
    ConfirmaExternos(banco, vendas, true);
    EXPECT_THAT(registro,
                ElementsAre("Pedidos Externos com restrição na Confirmação.", QString(46, u'='), "",
                            "Pedido n° 000001 - MARIA APARECIDA SOUZA - Débito Vencido"));
    EXPECT_THAT(posicoes(), ElementsAre("X", "X"));
    EXPECT_EQ(saldo(2), 100);
    // When no editor opens, the report has to reach the user as a message.
    DefineEditorDeTexto([](const QString&) { return false; });
    operador.responde("apenas verifica", true);
    ConfirmaExternos(banco, vendas, true);
    EXPECT_THAT(ultimaMensagem(), Contem("SOUZA - Débito Vencido"));
    operador.mensagens.clear();

    operador.responde("Qt. Pedidos: 1", true);
    // Two processes confirm the same order at once. The child opens a connection of its own, since
    // the one it inherits is still in use by its parent. The answer queued above reaches it with
    // the copied script.
    const pid_t outra = EmOutroProcesso([&] {
        banco.reconecta();
        ConfirmaExternos(banco, {vendas[1]}, false);
    });
    ConfirmaExternos(banco, {vendas[1]}, false);
    EXPECT_EQ(SaidaDe(outra), 0);
    // Whichever process comes second must also end normally, and neither may report a restriction.
    EXPECT_THAT(operador.mensagens, ElementsAre("Processo concluído com éxito."));
    EXPECT_FALSE(QFileInfo::exists(ArquivoDeRestricoes()));

    operador.responde("Qt. Pedidos: 2", true);
    ConfirmaExternos(banco, vendas, false);
    EXPECT_THAT(posicoes(), ElementsAre("X", "A"));
    // The second order has been confirmed three times by now, but its goods left the stock once:
    // 100 − 3 = 97.
    EXPECT_EQ(saldo(2), 97);

    operador.responde("Confirma alteração?", true);
    // This order is already open, so its branch must stay 1. The other is still external and moves
    // to branch 2.
    AlteraFilialPedExterno(banco, vendas[1], 2);
    EXPECT_THAT(ultimaMensagem(), Contem("somente para Pedido Externo"));
    operador.responde("Confirma alteração?", true);
    AlteraFilialPedExterno(banco, vendas[0], 2);
    EXPECT_THAT(linhas("SELECT codfil FROM venda ORDER BY codigo"), ElementsAre("2", "1"));
}

TEST_F(AcoesDoPedido, EachRestrictionOfAnExternalOrder)
{
    GravaConfig({{"AtImpedirVndEstNeg", "TRUE"},
                 {"Est_GradeCor", "TRUE"},
                 {"AtAtivarValorMinBOCC", "TRUE"},
                 {"AtAtivarValorMinCR", "TRUE"},
                 {"AtAtivarValorMinCH", "TRUE"}});
    // The limits are set around an order of 60: a minimum of 60 for cr is just met, and one of 61
    // for ch is missed by 1. The debt of 141 is due in nine days and so not overdue, but together
    // with the order it makes 201, which customer 2's credit does not cover.
    banco.executaRoteiro(R"(
        UPDATE filiais SET valor_min_bo = 25, valor_min_cr = 60, valor_min_ch = 61, valor_min_ct = 99;
        UPDATE at_planove SET ch = '0' WHERE codigo = 1;
        INSERT INTO receber (codigo, resp, vencto, valor, valorab) VALUES (900, 2, current_date + 9, 141, 141);
        INSERT INTO chrec (codreceber, devoluc) VALUES (900, 'S'))");
    // The total of 60 is above the boleto minimum of 25, so that refusal comes from the split into
    // instalments, and with nParcelas at 0 the same order passes. Four instalments are likewise
    // refused under a plan and accepted once the plan is emptied. Where several rules fail, each
    // is reported, and the order of the texts counts.
    const struct {
        int cliente;
        Ajuste ajusta;
        QString restricoes;
    } casos[] = {
        {6, {}, ""},
        {6, [](tve_Venda& p) { p.pagtoCr = p.pagtoCt = true; }, "Limite de Crédito do Cliente"},
        {2, [](tve_Venda& p) { p.pagtoCc = true; }, "Limite de Crédito do Cliente/Cheque Devolvido"},
        {3, [](tve_Venda& p) { vnd_IncluiItem(p, ItemDe(18, 1, 5)); }, "Saldo em Estoque/Cliente Bloqueado"},
        {4, [](tve_Venda& p) { vnd_IncluiItem(p, ItemDe(10, 1, 5)); }, "Item sem Grade/Cor"},
        {4, [](tve_Venda& p) { p.pagtoBo = true; }, "Valor abaixo do mínimo configurado para pedidos em Boleto."},
        {4, [](tve_Venda& p) { p.pagtoBo = true, p.nParcelas = 0; }, ""},
        {4, [](tve_Venda& p) { p.nParcelas = 4; }, "Número de Parcelas acima do Permitido."},
        {4, [](tve_Venda& p) { p.nParcelas = 4, p.plano = {}, p.pagtoCc = true; }, ""},
        {4, [&](tve_Venda& p) { vnd_CarregaPlano(banco, p, 1), p.pagtoCc = p.pagtoCh = true; },
         "Forma de Pagamento inválida (Carteira ou Boleto)/Forma de Pagamento inválida (Cheque)/"
         "Valor abaixo do mínimo configurado para pedidos em Cheque."},
    };
    for (const auto& caso : casos)
        EXPECT_EQ(checaRestricao(banco, vnd_CarregaVenda(banco, externo(caso.cliente, caso.ajusta))).join(u'/'),
                  caso.restricoes);
}

TEST_F(AcoesDoPedido, AnOrdersLinesGoToTheHeadOfficesFolder)
{
    ServidorFtp servidor;
    gravaPedido({ItemDe(6, 2.5_rs, 39.9_rs)});
    // This second order holds only product 2, which gives no line to export.
    externo(4);
    EXPECT_THAT(falhaDe([&] { ExportaPedido(banco, 1); }), Contem("configuração do CNPJ"));
    GravaConfig("QuorCgcOrigem", "99.888.777/0001-00");
    EXPECT_EQ(falhaDe([&] { ExportaPedido(banco, 2); }), "O pedido não tem itens a exportar.");

    ExportaPedido(banco, 1);
    EXPECT_EQ(ultimaMensagem(), "Itens do pedido enviado com sucesso!");
    // The folder is the configured number reduced to its digits, and the file name ends in the
    // order's number. Quantity and price take a decimal comma without padding, so 2.5 becomes
    // "2,5".
    EXPECT_EQ(LeArquivo(servidor.remoto("clientes/99888777000100/pedatacado11222333000181_1.REQ")),
              "6;QUEIJO MUSSARELA KG;2,5;39,9\r\n");
    servidor.para();
    // With the server stopped, an export that worked a moment ago must report the failure.
    EXPECT_THAT(falhaDe([&] { ExportaPedido(banco, 1); }), Contem("Falha ao enviar o arquivo."));
}

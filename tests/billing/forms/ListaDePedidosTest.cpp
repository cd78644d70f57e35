/*
 * Drives the order list and the dialogs it opens with keystrokes, then checks grid rows, messages,
 * printed paper and database rows. A dialog runs inside the key press that opens it, so a test
 * registers its script with tela::aoAbrir, and the operator's answers with responde or escolhera,
 * before sending the key. The fixture's helpers cover the usual path: enter an order, bill it,
 * which issues the invoice and the boletos, and close it alone or in a batch. A simulated
 * transmitter decides whether invoices are authorised, refused or left waiting.
 */
#include "billing/ListaDePedidos.h"
#include "billing/NFeDoPedido.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "billing/forms/FormsDeFaturamento.h"
#include "billing/support/TesteDeFaturamento.h"
#include "core/Sessao.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/Telas.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "platform/Formatos.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "sales/Razao.h"
#include "sales/TelasDeVendas.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/forms/pedido/FormsDePagamento.h"
#include "sales/pedido/Fechamento.h"
#include "sales_list/AlteracaoDaVenda.h"
#include "sales_list/forms/FormVndAlteraCliVendor.h"
#include "stock/TelasDeEtiquetas.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

#include <QTest>

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// Holds the form and the key sequences that the tests share. The form is optional so that a test
// can save orders and set configuration, session and clock before it is built.
class ListaDePedidos : public TesteDeFaturamento {
protected:
    /// The operations' places with `AtFechamentoEmLote` on.
    enum { faturamento, lote, checar, confirmar, filial, exportar, natureza, entrega, dataDeEntrega };

    ListaDePedidos()
    {
        // The places in the enum hold with this on; without it opera could pick another operation
        // than the one named.
        GravaConfig("AtFechamentoEmLote", "TRUE");
        entraComo(1);
    }

    // Builds the form anew, destroying one left by an earlier call, and searches with Ctrl+F.
    // Orders have to be saved before the call to be in the grid.
    void abre()
    {
        tela::mostra(form.emplace());
        tela::tecla(Qt::CTRL | Qt::Key_F);
    }

    // The menu choice and the answers given in roteiro are queued first, because F4 returns after
    // the chosen operation has run to its end.
    void opera(int operacao, const std::function<void()>& roteiro = {})
    {
        operador.escolhera("Operações", OpcaoEscolhida{operacao});
        if (roteiro)
            roteiro();
        tela::tecla(Qt::Key_F4);
    }

    // Expects the billing dialog to be in front. The answer is queued beforehand, as the question
    // comes up while F7 is being handled.
    void fatura()
    {
        operador.responde("O procedimento vincula os Pedidos", true);
        tela::tecla(Qt::Key_F7);
    }

    /// One of product 2, by the keys of somebody who takes all that is proposed.
    void lanca(int cliente, int plano, const QDate& entrega)
    {
        // The scripts nest as the dialogs do: F5 opens the entry, whose F7 opens TFormAt_PedFechto
        // for the delivery date. The second script is therefore registered inside the first,
        // before that F7. Escape then leaves the entry, which stays open after saving.
        tela::aoAbrir<TFormAt_PedLancto>([=, this](auto&) {
            tela::digita(QString("%1\n1\n%2\n\n2\n\n\n\n\n").arg(cliente).arg(plano));
            tela::aoAbrir<TFormAt_PedFechto>([=, this](auto&) {
                tela::digita(FormataData(entrega) + "\n");
                operador.responde("Dados OK?", true);
                tela::tecla(Qt::Key_F7);
            });
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
    }

    // aPrazo must match the order's plan: on terms the closing also opens TFormAt_PedPagtoCC,
    // which needs a script of its own.
    void fechaPorF8(bool aPrazo)
    {
        tela::aoAbrir<TFormAt_PedFinal>([=, this](auto&) {
            if (aPrazo)
                tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) { tela::tecla(Qt::Key_F7); });
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F8);
    }

    void faturaEFechaEmLote()
    {
        // Takes the operator's place only while F7 runs, so the menu choices queued by opera still
        // go to the usual operador. It suits a run with one order: a later test shows that Enter
        // alone leaves three orders unbilled.
        SoTeclaEnter enter;
        const auto soEnter = [&] {
            const UsaOperador usa(enter);
            tela::tecla(Qt::Key_F7);
        };
        tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
            soEnter();
            tela::tecla(Qt::Key_Escape);
        });
        opera(faturamento);
        tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
            tela::tecla(Qt::Key_F6);
            soEnter();
        });
        opera(lote);
    }

    // Looked up by name at each call in the window in front, so it also serves the invoice list
    // that naUltimaNota opens.
    GradeBase& grade() { return tela::controle<GradeBase>("dbGrid"); }

    std::optional<TFormAt_PedConsulta> form;
};

TEST_F(ListaDePedidos, ABoletoOrderIsBilledPrintedAndClosed)
{
    transmissor.liga();
    emBoleto([](tve_Venda& p) { p.obsNf = " ENTREGAR CEDO "; });
    abre();
    EXPECT_EQ(tela::texto("BarraStatus").trimmed(),
              "Total de 950,00 em 1 Registro(s). Bonificações e devoluções não foram descontadas.");
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        // Billing twice must change nothing: the checks after the dialog still find one invoice
        // and three receivables.
        for (int vez = 0; vez < 2; ++vez) {
            fatura();
            EXPECT_THAT(ultimaMensagem(), Contem("Concluído."));
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|950,00|1|Autorizada")));
        }
        tela::preenche("getViasNF", "0");
        operador.escolhera("Opções para Impressão", OpcaoEscolhida{0});
        operador.escolhera("Impressora", OpcaoEscolhida{1});
        tela::tecla(Qt::CTRL | Qt::Key_P);
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|Faturado|")));
    // 950 in three parts is 316.67 twice and then 316.66, so the last part absorbs the cent.
    EXPECT_THAT(linhas("SELECT valor, vencto - current_date FROM receber ORDER BY codigo"),
                ElementsAre("316.67|30", "316.67|60", "316.66|90"));
    // 1000 less the discount of 50 is 950, and 18% of that is 171.
    EXPECT_THAT(linhas("SELECT nfe_sit, cfop, cst, desconto, vicms, totnf FROM fc_nf JOIN fc_nfi USING (codigo)"),
                ElementsAre("A|5102|000|50|171|950"));
    EXPECT_THAT(linhas("SELECT obsc FROM fc_nf"),
                ElementsAre(Contem(
                    "Referente ao(s) pedido(s) n° 1.  Vendedor: 1.  Formas de Pagamento: Boleto.  ENTREGAR CEDO")));
    EXPECT_THAT(transmissor.danfes(1),
                ElementsAre(AllOf(Contains("ok"), Contains("Imprimir=1"), Contains("Impressora=Laser"))));
    ASSERT_EQ(impressos.registros.size(), 1);
    EXPECT_EQ(impressos.registros[0].destino->impressora, "Laser");
    // Reads the bar codes back from the rendered pages. Their sequence is left open, but the
    // number and the contents must match recbo.
    QStringList barras;
    for (int pagina = 0; pagina < impressos.ultimo().paginas.size(); ++pagina)
        barras << LeCodigosDeBarras(impressos.imagem(pagina, 300));
    EXPECT_EQ(barras.size(), 3);
    EXPECT_THAT(barras, testing::UnorderedElementsAreArray(linhas("SELECT barras FROM recbo")));

    tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
        // F6 marks the rows and F5 clears them again, which makes F7 refuse. Return then marks the
        // current row, shown by Sim in the last column.
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(ultimaMensagem(), Contem("Selecione pelo menos um"));
        tela::tecla(Qt::Key_Return);
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|950,00|1|CREDIARIO EM 3X|Sim")));
        operador.responde("O procedimento fechará os Pedidos", true);
        tela::tecla(Qt::Key_F7);
    });
    opera(lote);
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|Fechado|")));
    // The last column counts the receivables after the closing: still the 3 from the billing, so
    // closing does not charge the order a second time.
    EXPECT_THAT(linhas("SELECT especie, valor, (SELECT count(*) FROM receber) FROM at_pedpg"), ElementsAre("CC|950|3"));
    // A closed order fits neither operation, and both end in a message instead of a dialog.
    opera(lote);
    EXPECT_EQ(ultimaMensagem(), "Não Pedidos possíveis para esta função!\nSó os já faturados se fecham em lote.");
    opera(faturamento);
    EXPECT_EQ(ultimaMensagem(), "Não há registro de Pedido em Aberto para Faturamento.");
}

TEST_F(ListaDePedidos, ThePaperForTheTruckNamesWhatWasRefundedAfterTheOrderWasPaid)
{
    // 40 x 32.5 + 20 = 1320 is paid in cash, and 13 x 32.5 = 422.50 of it is refunded after the
    // closing. The paper must keep the 40 sold and name the 13 apart.
    const int venda = gravaPedido({ItemDe(1, 40, 32.5_rs), ItemDe(2, 1, 20)});
    FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"DN", 1320}}});
    Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
    RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = 1, .quant = 13});
    FinalizaDevolucao(banco, devolucao, {.dinheiro = 422.5_rs});

    abre();
    operador.escolhera("Imprimir", OpcaoEscolhida{0});
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("40,000"), Contem("Devolvido: 13 UN CAFE TORRADO SERRA AZUL 250G\n")));
}

TEST_F(ListaDePedidos, ThePaperOfACancelledOrderSaysSoAmongTheDaysOthersAndAsksNobodyToSign)
{
    const int cancelado = gravaPedido({ItemDe(1, 4, 32.5_rs)}, [](tve_Venda& p) { p.entrada = 30; });
    gravaPedido({ItemDe(1, 1, 32.5_rs)});
    CancelaVenda(banco, cancelado, 1, "DESISTIU");
    abre();
    operador.escolhera("Imprimir", OpcaoEscolhida{1});
    operador.responde("Confirma emissão dos pedidos listados?", true);
    operador.escolhera("Impressora", OpcaoEscolhida{1});
    tela::tecla(Qt::Key_F7);
    ASSERT_EQ(impressos.registros.size(), 2);
    // impressos.texto() gives the last print, here the second order's. Checking both papers shows
    // that the cancelled heading neither gets lost nor carries over to the next order.
    const QString primeiro = impressos.registros[0].impresso.texto(), segundo = impressos.texto();
    EXPECT_THAT(primeiro, AllOf(Contem("PEDIDO DE VENDA CANCELADO"), Not(Contem("RECIBO DE ENTREGA"))));
    EXPECT_THAT(segundo, AllOf(Contem("RECIBO DE ENTREGA"), Not(Contem("CANCELADO"))));
}

TEST_F(ListaDePedidos, WithAllThatIsProposedAnOrderOnTermsIsOwedAndOneAtSightIsInCash)
{
    GravaConfig("AtVolInativoPed", "TRUE");
    // The price does not divide evenly by three: 617.48, 617.48 and 617.47. Customer 1 buys twice
    // on terms, 3704.86 in all, which the limit of 5000 has to cover.
    banco.executaRoteiro("UPDATE estoque SET venda = 1852.43 WHERE codigo = 2;"
                         "UPDATE cliente SET at_banco = 1, limite = 5000 WHERE codigo = 1");
    transmissor.liga();
    enum Fim { porF8, emLote };
    const struct {
        int cliente, plano;
        Fim fim;
        QString pago;
    } casos[] = {{4, 3, porF8, "CC|1852.43"},  {4, 3, emLote, "CC|1852.43"}, {1, 3, porF8, "CC|1852.43"},
                 {1, 3, emLote, "CC|1852.43"}, {4, 1, porF8, "DN|1852.43"},  {4, 1, emLote, "DN|1852.43"}};
    tela::mostra(form.emplace());
    // venda counts along with the loop and serves as the order's code, so codes must start at 1
    // and each round must create exactly one order.
    for (int venda = 0; const auto& caso : casos) {
        SCOPED_TRACE(++venda);
        // Cleared so that papel holds this order's paper alone. It is printed at entry, before any
        // closing, and must already show the due dates compared at the end of the round.
        impressos.registros.clear();
        lanca(caso.cliente, caso.plano, Hoje().addDays(17));
        const QString papel = impressos.texto();
        tela::tecla(Qt::CTRL | Qt::Key_F);
        grade().Ultimo();
        caso.fim == porF8 ? fechaPorF8(caso.plano == 3) : faturaEFechaEmLote();

        EXPECT_THAT(linhas({"SELECT especie, valor FROM at_pedpg WHERE codigo = $1", {venda}}), ElementsAre(caso.pago));
        const QStringList devidas = linhas(
            {"SELECT resp, valor, vencto - current_date FROM receber WHERE processo = $1 ORDER BY parcela", {venda}});
        const QString cliente = QString::number(caso.cliente);
        // At sight nothing may be owed, whichever way the order was closed.
        if (caso.plano == 1) {
            EXPECT_THAT(devidas, testing::IsEmpty());
            continue;
        }
        // Terms of 30, 60 and 90 days count from the delivery, 17 days ahead, and not from today:
        // 47, 77 and 107.
        EXPECT_THAT(devidas, ElementsAre(cliente + "|617.48|47", cliente + "|617.48|77", cliente + "|617.47|107"));
        for (const int dias : {47, 77, 107})
            EXPECT_THAT(papel, Contem(FormataData(Hoje().addDays(dias))));
    }
}

TEST_F(ListaDePedidos, AnOpenOrderThatIsClosedIsNamedAsLackingItsNFeHoweverItWasClosed)
{
    GravaConfig("AtVolInativoPed", "TRUE");
    const QString semNFe = "Pedidos fechados sem NF-e. Para gerá-la use Ctrl+N em cada um:\n\n   Pedido nº 00000";
    tela::mostra(form.emplace());
    lanca(4, 1, Hoje());
    tela::tecla(Qt::CTRL | Qt::Key_F);
    // The order goes straight from entry to closing and was never billed, so it has no invoice and
    // the message must name it.
    fechaPorF8(false);
    EXPECT_EQ(ultimaMensagem(), semNFe + "1");
    operador.mensagens.clear();
    // Opening the closing of an order that is already closed, and leaving with Escape, must not
    // repeat the reminder.
    tela::aoAbrir<TFormAt_PedFinal>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(operador.mensagens, testing::IsEmpty()) << "it is only shown";

    tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
        tela::digita("4\n1\n1\n\n2\n\n\n\n\n");
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            tela::digita(FormataData(Hoje()) + "\n");
            // Ticking boxFechto makes the entry go on to TFormAt_PedFinal. Both dialogs open from
            // the one F7 below, so both scripts have to be registered before it.
            tela::clica("boxFechto");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::aoAbrir<TFormAt_PedFinal>([&](auto&) {
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(ultimaMensagem(), semNFe + "2");
}

TEST_F(ListaDePedidos, OneRunNamesAllThatACustomersRecordLacksAndOnlyAnNFeNeedsIt)
{
    GravaConfig("AtVolInativoPed", "TRUE");
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = NULL, endereco = NULL, bairro = NULL WHERE codigo = 2");
    transmissor.liga();
    tela::mostra(form.emplace());
    // Entering the order succeeds with the incomplete record; the gaps count once an NF-e is asked
    // for.
    lanca(2, 1, Hoje());
    EXPECT_EQ(ultimaMensagem(), "Processo de finalização concluído com êxito.");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    const auto faturaTodos = [&] {
        tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
            fatura();
            tela::tecla(Qt::Key_Escape);
        });
        opera(faturamento);
    };
    faturaTodos();
    // The missing number, address and district come in one message, so a single run tells what has
    // to be filled in.
    EXPECT_THAT(ultimaMensagem(),
                Contem("   CPF/CNPJ não informado.\n"
                       "   O cadastro de 2.JOAO CARLOS PEREIRA não tem o endereço, nem o bairro."));

    // With tipo 'O' the same customer is billed without complaint, and the closing gives no
    // reminder of a missing NF-e: its success message is the only one.
    banco.ExecutaSQL("UPDATE at_pedido SET tipo = 'O'");
    faturaTodos();
    EXPECT_EQ(ultimaMensagem(), "Concluído.");
    operador.mensagens.clear();
    fechaPorF8(false);
    EXPECT_THAT(operador.mensagens, ElementsAre("Pedido nº 1 fechado com sucesso."));
}

TEST_F(ListaDePedidos, BillingNamesTheOrdersThatAreChargedOnlyAtTheirClosing)
{
    transmissor.liga();
    // One order for each payment flag, numbered 1 to 6 in this sequence. pagtoDn is cleared first,
    // or the others would be cash orders as well. Orders 2 to 5 must be named, but not 1 (cash) or
    // 6 (boleto), which the text before and after the four numbers rules out.
    for (bool tve_Venda::*pago : {&tve_Venda::pagtoDn, &tve_Venda::pagtoCh, &tve_Venda::pagtoCt, &tve_Venda::pagtoCr,
                                  &tve_Venda::pagtoCc, &tve_Venda::pagtoBo})
        gravaPedido({ItemDe(2, 1, 20)}, [&](tve_Venda& pedido) {
            pedido.pagtoDn = false;
            pedido.*pago = true;
        });
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        fatura();
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);
    EXPECT_THAT(ultimaMensagem(),
                Contem("Pedidos em carteira, cheque, cartão ou crédito, que só são cobrados ao serem fechados (F8):\n\n"
                       "   Pedido nº 000002\n   Pedido nº 000003\n   Pedido nº 000004\n   Pedido nº 000005\n\n"));
}

TEST_F(ListaDePedidos, BothClosingsProduceTheLoavesThatTheDepositIsShortOf)
{
    GravaConfig({{"Ecf_ProdAuto", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}, {"AtPedDep", "TRUE"}});
    // Of the two balances, qtd is the one that a sale from the deposit changes.
    const Sql saldos("SELECT codprod, qtl, qtd FROM estqt WHERE codprod IN (14, 15) ORDER BY 1");
    for (const bool emLote : {false, true}) {
        // Saving the order already takes the 10 loaves, which leaves the deposit at -10. The batch
        // closing gets an order in position 'V', as if billed, and F8 one in 'A'.
        const int venda = gravaPedido({ItemDe(14, 10, 1)}, [&](tve_Venda& pedido) {
            vnd_CarregaPlano(banco, pedido, 1);
            pedido.estoque = Estoque::deposito;
            pedido.posicao = emLote ? "V" : "A";
        });
        EXPECT_THAT(linhas(saldos), ElementsAre("14|100|-10", "15|100|0"));
        abre();
        grade().Ultimo();
        if (emLote) {
            tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
                tela::tecla(Qt::Key_F6);
                operador.responde("O procedimento fechará os Pedidos", true);
                tela::tecla(Qt::Key_F7);
            });
            opera(lote);
        } else {
            fechaPorF8(false);
        }
        // The closing produces the 10 missing loaves and uses up 8 of product 15. Cancelling puts
        // both back where they began, so the second round starts from the same stock.
        EXPECT_THAT(linhas(saldos), ElementsAre("14|100|0", "15|92|0"));
        CancelaVenda(banco, venda, 1, {});
        EXPECT_THAT(linhas(saldos), ElementsAre("14|100|0", "15|100|0"));
    }
}

TEST_F(ListaDePedidos, AnOrderCancelledAfterTheFormOpenedStaysCancelled)
{
    const Ajuste outros = [](tve_Venda& p) { p.tipo = "O"; };
    const int venda = emBoleto(outros);
    emBoleto(outros);
    emBoleto([](tve_Venda& p) { p.posicao = "X"; });
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        // The order in position 'X' is left out, so the dialog lists two of the three: 2 x 950 =
        // 1,900.
        EXPECT_THAT(ultimaMensagem(), Contem("Somente os Pedidos em Posição Aberto"));
        EXPECT_EQ(tela::texto("BarraStatus").trimmed(), "Total em 2 registro(s): 1.900,00");
        // Cancels order 1 while the dialog still shows it as open. Billing has to read the
        // position again instead of relying on the grid, or the order would turn from 'C' to 'V'
        // and get receivables.
        CancelaVenda(banco, venda, 1, {});
        fatura();
        EXPECT_THAT(ultimaMensagem(), Contem("Pedidos que não foram faturados:\n\n   Pedido nº 000001 - Cancelado\n"));
        EXPECT_THAT(ultimaMensagem(), Contem("Os boletos ainda não foram gerados")) << "those of the other order";
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);
    EXPECT_THAT(posicoes(), ElementsAre("C", "V", "X"));
    // These are the three instalments of order 2; the cancelled order has none.
    EXPECT_THAT(linhas("SELECT count(*) FROM receber"), ElementsAre("3"));
    // Orders 2 and 3 make up the total of 1,900, and the cancelled 950 is stated apart.
    EXPECT_EQ(tela::texto("BarraStatus").trimmed(),
              "Total de 1.900,00 em 2 Registro(s). Cancelados: 950,00 em 1 Registro(s). "
              "Bonificações e devoluções não foram descontadas.");
    tela::tecla(Qt::CTRL | Qt::Key_P);
    EXPECT_THAT(
        impressos.texto(),
        AllOf(Contem("Posição: Geral - Natureza: Geral"), Contem("1.900,00"), Contem("Cancelados: 1 Registro(s)")));
}

TEST_F(ListaDePedidos, WithTheTransmitterOffBillingAsksOnceWhetherToGoOnAndListsWhatItLeft)
{
    GravaConfig("NfeTimeOut", "300");
    for (int pedido = 1; pedido <= 3; ++pedido)
        emBoleto();
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        const auto faturaE = [&](bool continua) {
            operador.responde("O procedimento vincula os Pedidos", true);
            operador.responde("Pedidos que ainda esperam pela NF-e: 2", continua);
            tela::tecla(Qt::Key_F7);
        };
        {
            // Enter alone must not start the billing of several orders: the question comes up with
            // their number and total, and all three stay open.
            SoTeclaEnter enter;
            const UsaOperador usa(enter);
            tela::tecla(Qt::Key_F7);
            EXPECT_THAT(enter.perguntas, ElementsAre(Contem("3 pedidos, no total de R$ 2.850,00.")));
        }
        EXPECT_THAT(posicoes(), ElementsAre("A", "A", "A"));
        // Order 1 is billed but gets no NF-e, which brings up the question about the 2 still
        // waiting. Answering no leaves those open and lists them.
        faturaE(false);
        EXPECT_THAT(posicoes(), ElementsAre("V", "A", "A"));
        EXPECT_THAT(ultimaMensagem(),
                    AllOf(Contem("não foram faturados:\n\n   Pedido nº 000002 - Aberto\n   Pedido nº 000003 - Aberto"),
                          Contem("sem NF-e autorizada:\n\n   Pedido nº 000001")));
        // Order 1 still lacks its NF-e, so the question names 2 once more. One yes covers the rest
        // of the run, and the orders are billed without their NF-e.
        faturaE(true);
        EXPECT_THAT(posicoes(), ElementsAre("V", "V", "V"));
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);

    // The batch closing is held to the same rule: Enter alone leaves the billed orders unclosed,
    // after a question that states 3 x 950.
    SoTeclaEnter enter;
    tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
        tela::tecla(Qt::Key_F6);
        const UsaOperador usa(enter);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    opera(lote);
    EXPECT_THAT(enter.perguntas, ElementsAre(Contem("3 pedidos, no total de R$ 2.850,00.")));
    EXPECT_THAT(posicoes(), ElementsAre("V", "V", "V"));
}

TEST_F(ListaDePedidos, WithTheAuthorityPausedOneQuestionIsAskedForAllOrders)
{
    transmissor.liga();
    transmissor.modo("paused");
    for (int pedido = 1; pedido <= 4; ++pedido)
        emBoleto();
    gravaPedido({ItemDe(2, 1, 20)});
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        // First the NF-e meets the pause, and in the next run the question about its key.
        for (int vez = 0; vez < 2; ++vez) {
            operador.mensagens.clear();
            operador.responde("O procedimento vincula os Pedidos", true);
            // One answer is queued for five orders, so a run may ask this just once.
            operador.responde("108 - Serviço Paralisado", true);
            tela::tecla(Qt::Key_F7);
            // The first run has one message more, naming the environment; in the second the final
            // summary stands alone.
            EXPECT_EQ(operador.mensagens.size(), vez == 0 ? 2 : 1) << operador.mensagens.join("\n---\n").toStdString();
            EXPECT_TRUE(vez > 0 || operador.mensagens.first().contains("Ambiente:  HOMOLOGAÇÃO"));
            EXPECT_THAT(
                ultimaMensagem(),
                AllOf(Contem("sem NF-e autorizada"), Contem("Pedido nº 000005 - RESTAURANTE SABOR DA TERRA LTDA:\n")));
        }
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);

    // Order 5 is at the bottom of the list. Its reminder points to the invoice screen, where the
    // waiting note can be sent, and not to Ctrl+N, which is for making one.
    grade().Ultimo();
    fechaPorF8(false);
    EXPECT_THAT(ultimaMensagem(), Contem("use F7 em Retaguarda, Fiscal, Notas Fiscais:\n\n   Pedido nº 000005"));
}

TEST_F(ListaDePedidos, OneRefusalHoldsUpNoOtherOrderAndIsRememberedWhenItIsClosed)
{
    transmissor.liga();
    for (int pedido = 1; pedido <= 5; ++pedido)
        emBoleto();
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        // Has the third order refused while the others go through, so four of the five are
        // authorised.
        OperadorComRecusa clerk(transmissor, 3);
        {
            const UsaOperador usa(clerk);
            clerk.responde("O procedimento vincula os Pedidos", true);
            tela::tecla(Qt::Key_F7);
        }
        EXPECT_EQ(clerk.mensagens.size(), 2) << "the environment's name and the end";
        EXPECT_THAT(clerk.mensagens.last(),
                    AllOf(Contem("sem NF-e autorizada:\n\n   Pedido nº 000003\n\n"),
                          Contem("Pedido nº 000003 - RESTAURANTE SABOR DA TERRA LTDA:\n   Falha na emissão da NF-e.\n"
                                 "   778 - Rejeição")));
        EXPECT_EQ(transmissor.autorizadas().size(), 4);

        // Printing is held back while a listed order lacks its NF-e. vaiPara counts from 0, so row
        // 2 is order 3; F3 takes it off the list and the other four print.
        tela::tecla(Qt::CTRL | Qt::Key_P);
        EXPECT_THAT(ultimaMensagem(), AllOf(Contem("   Pedido nº 000003\n\n"), Contem("use F3")));
        tela::controle<GradeBase>("grid").vaiPara(2);
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        operador.escolhera("Opções para Impressão", OpcaoEscolhida{2});
        operador.escolhera("Impressora", OpcaoEscolhida{1});
        tela::tecla(Qt::CTRL | Qt::Key_P);
        EXPECT_EQ(ultimaMensagem(), "Concluído.");
        EXPECT_EQ(impressos.registros.size(), 4);
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);

    // Order 3 is closed with the rest, since a missing NF-e does not block the closing. The
    // reminder at the end is what tells the operator that it is still to be made.
    tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
        tela::tecla(Qt::Key_F6);
        operador.responde("O procedimento fechará os Pedidos", true);
        tela::tecla(Qt::Key_F7);
    });
    opera(lote);
    EXPECT_THAT(posicoes(), testing::Each("F"));
    EXPECT_THAT(ultimaMensagem(), Contem("sem NF-e. Para gerá-la use Ctrl+N em cada um:\n\n   Pedido nº 000003"));
}

TEST_F(ListaDePedidos, AClosedOrderGetsAnotherNFeForWhatWasLoadedAndNotTheRejectedOne)
{
    transmissor.liga();
    transmissor.modo("reject 778");
    // Exchanging the two flags turns a cash order into a boleto one, worth 5 x 20 = 100.
    gravaPedido({ItemDe(2, 5, 20)}, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoBo); });
    abre();
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        fatura();
        tela::tecla(Qt::Key_Escape);
    });
    opera(faturamento);
    transmissor.normal();

    // F4 inside the closing returns 1 of the 5 units of product 2. The rejected note still states
    // 5, while the debt falls from 100 to 80.
    tela::aoAbrir<TFormAt_PedFinal>([&](auto&) {
        operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
        tela::tecla(Qt::Key_F4);
        tela::digita("2\n1\n\n");
        tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) {
            tela::preenche("edtBanco", "1\n");
            tela::tecla(Qt::Key_F7);
        });
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(ultimaMensagem(), Contem("sem NF-e. Para gerá-la use Ctrl+N"));
    // Sums what is open in receber. It is checked again after the new invoice, to show that
    // issuing it charges nothing more.
    const auto cobrado = [&] { return linhas("SELECT sum(valorab) FROM receber WHERE posicao = 'AB'"); };
    EXPECT_THAT(cobrado(), ElementsAre("80"));

    // Opens the invoice list on its last row and runs the script there. The form is local, so it
    // is gone before the order list gets its next key.
    const auto naUltimaNota = [&](const std::function<void()>& roteiro) {
        TFormFisco_NfCon notas;
        tela::mostra(notas);
        tela::tecla(Qt::CTRL | Qt::Key_F);
        grade().Ultimo();
        roteiro();
    };
    naUltimaNota([&] {
        // F7 shows this menu, so the key that follows is sent to the menu itself and not to the
        // window in front.
        auto& opcoes = tela::controle<QMenu>("popupOp");
        tela::tecla(Qt::Key_F7);
        QTest::keyClick(&opcoes, Qt::Key_P);
    });
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("a nota tem 5, e ficaram 4"), Contem("gere outra")));

    tela::aoAbrir<TFormFisco_NfReg>([&](auto&) {
        operador.responde("Deseja processar a NF-e", true);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    // The rejected note stays on record with its 5 units, and the new one covers the 4 that were
    // loaded.
    EXPECT_THAT(linhas("SELECT nfe_sit, quant, totnf FROM fc_nf JOIN fc_nfi USING (codigo) ORDER BY codigo"),
                ElementsAre("R|5|100", "A|4|80"));
    EXPECT_THAT(cobrado(), ElementsAre("80"));

    // The reason typed has 15 characters, the least that the NF-e standard accepts. Cancelling the
    // note does not reopen the order; the message says so and tells how to issue another.
    naUltimaNota([&] {
        operador.responde("O Registro de Nota Fiscal deve ser cancelado", true);
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("Endereço errado\n"); });
        tela::tecla(Qt::Key_F8);
    });
    EXPECT_TRUE(operador.viu(
        "ele continua fechado e cobrado. Em Retaguarda, Vendas, Pedidos de Venda, Ctrl+N gera outra NF-e."));
}

TEST_F(ListaDePedidos, EachFilterFindsItsOrdersWithTheSameTotals)
{
    emBoleto();
    // Order 2 is the one to be found. Once product 2 is removed below, total_itens is 2 x 10 + 30
    // = 50, and descacres is -1 from the item plus -4 from the order.
    const int alvo = gravaPedido({ItemDe(1, 2, 10, {-1}), ItemDe(3, 1, 30), ItemDe(2, 1, 20)}, [&](tve_Venda& p) {
        vnd_CarregaCliente(banco, p, 1);
        vnd_CarregaVendedor(banco, p, 2);
        vnd_CarregaPlano(banco, p, 1);
        p.reptante.codigo = 10;
        p.codUser = p.codSup = 2;
        p.descAcres = -4;
        p.dtEntrega = Hoje().addDays(5);
    });
    RetiraItensDaVenda(banco, {vnd_CarregaVenda(banco, alvo).itens.last().chavePri}, 1);
    GerarNfe(banco, alvo, false);
    // Sets traps for the query: both items of order 2 are of manufacturer 8 and two manifests hold
    // it, so a plain join would repeat its row or double its totals. Order 1 is in manifest 5 too,
    // but with 'E', and must not be found through it.
    banco.executaRoteiro(R"(
        UPDATE at_pedido SET posicao = 'V', tipo = 'O', entrega = NULL WHERE codigo = 2;
        UPDATE estoque SET fabric = CASE WHEN codigo IN (1, 3) THEN 8 ELSE 0 END;
        INSERT INTO at_rneio (codigo, posicao) VALUES (5, 'A'), (6, 'A'), (7, 'C');
        INSERT INTO at_rneioi VALUES (5, 2, 'P'), (6, 2, 'P'), (5, 1, 'E'), (7, 1, 'P');
        INSERT INTO fc_nfref SELECT codigo, 1, 'M' FROM fc_nf)");
    // A filter without dates gets today, so the ones below can state a single condition.
    const auto achados = [&](FiltroDePedidos filtro) {
        if (!filtro.inicio.isValid())
            filtro.inicio = filtro.fim = Hoje();
        return linhas("SELECT codigo, total_itens, descacres, notafisco FROM (" + ConsultaDePedidos(filtro) + ") t");
    };
    // Set before the filters are asked for, as the cases below include Representante.
    GravaConfig("AtPedInfoRep", "TRUE");
    const FiltrosDeLista oferecidos = FiltrosDosPedidos();
    // The title must be one that FiltrosDosPedidos offers, because the result of find is
    // dereferenced at once. The range 1 to 65 serves Faixa de Valores: order 2 is worth 45 and
    // order 1 is worth 950.
    const auto por = [&](const QString& titulo, int codigo, const QString& texto = {}) {
        return FiltroEscolhido{*std::ranges::find(oferecidos, titulo, &FiltroDeLista::titulo), codigo, texto, 1, 65};
    };
    const FiltroDePedidos filtros[] = {
        {.inicio = Hoje().addDays(1), .fim = Hoje().addDays(5), .pelaEntrega = true},
        {.posicao = "V"},
        {.entrega = FiltroDePedidos::entregaVazia},
        {.natureza = "O"},
        {.modalidade = "V"},
        {.escolhido = por("Cliente", 1)},
        {.escolhido = por("Vendedor", 2)},
        {.escolhido = por("Faixa de Valores", 0)},
        {.escolhido = por("Romaneio", 5)},
        {.escolhido = por("Nota Fiscal", 1)},
        {.escolhido = por("Nº Pedido", 2)},
        {.escolhido = por("Operador", 2)},
        {.escolhido = por("Supervisor", 2)},
        {.escolhido = por("Item", 3)},
        {.escolhido = por("Descrição (Item)", 0, "c")},
        {.escolhido = por("Fabricante", 8)},
        {.escolhido = por("Bairro", 0, "paulista")},
        {.escolhido = por("Plano de Venda", 1)},
        {.escolhido = por("Representante", 10)},
    };
    // Whatever the filter, order 2 must come once, with the same totals. The index is printed
    // because the cases have no names.
    for (const FiltroDePedidos& filtro : filtros)
        EXPECT_THAT(achados(filtro), ElementsAre("2|50|-5|1")) << &filtro - filtros;
    GravaConfig("AtFreteNoPedido", "TRUE");
    // Product 2 was taken out of order 2, so it leads to order 1 alone. That order shows no
    // invoice, although the script above added an 'M' reference with its number.
    EXPECT_THAT(achados({.escolhido = por("Item", 2)}), ElementsAre("1|1000|-50|"));
    EXPECT_THAT(falhaDe([&] { achados({.inicio = Hoje(), .fim = Hoje().addDays(-1)}); }), Contem("Data inicial"));

    // This script runs at the AbreTela that ends the test. The 1 given there is the customer,
    // whose name must already be filled in.
    tela::aoAbrir<TFormAt_PedConsulta>([&](auto&) {
        EXPECT_EQ(tela::texto("edtCodNome"), "MARIA APARECIDA SOUZA");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_EQ(grade().quantidade(), 1);
        tela::tecla(Qt::Key_Escape);
        banco.executaRoteiro(
            "INSERT INTO at_rota (codigo, nome) VALUES (9, 'SUL'); UPDATE at_rneio SET rota = 9, obs = 'CEDO'");
        // The search ignores accents and takes % for any text. With the item filter the status bar
        // adds that whole orders are counted, since the total covers more than the matching item;
        // the district filter needs no such note.
        for (const auto& [filtro, descricao] : {std::pair("Bairro", "páulista"), {"Descrição (Item)", "%serra"}}) {
            ComboBoxLocate(&tela::controle<QComboBox>("boxFiltro"), filtro);
            tela::preenche("edtDescricao", descricao);
            tela::tecla(Qt::CTRL | Qt::Key_F);
            EXPECT_EQ(grade().quantidade(), 1) << filtro;
            EXPECT_EQ(tela::texto("BarraStatus").contains("os pedidos inteiros"), filtro != QString("Bairro"));
            tela::tecla(Qt::Key_Escape);
        }
        ComboBoxLocate(&tela::controle<QComboBox>("boxFiltro"), "Romaneio");
        tela::preenche("edtCodigo", "6\n");
        EXPECT_EQ(tela::texto("edtCodNome").trimmed(), "Rota: SUL | Obs.: CEDO");
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaConsultaPedidos{1});
}

TEST_F(ListaDePedidos, YesterdaysOrderAskedForByItsNumberIsSaidToBeSearchedOnlyToday)
{
    AjustaRelogio(QDateTime({2027, 1, 4}, {17, 0}));
    gravaPedido({ItemDe(2, 5, 20)});
    // The clock moves on before the form is built, so its proposed period is 5 January alone and
    // the order of the day before falls outside it. The message has to state that period.
    AjustaRelogio(QDateTime({2027, 1, 5}, {10, 0}));
    tela::mostra(form.emplace());
    ComboBoxLocate(&tela::controle<QComboBox>("boxFiltro"), "Nº Pedido");
    tela::preenche("edtCodigo", "1\n");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(operador.mensagens, ElementsAre("Registro não encontrado.\nPeríodo: 05/01/2027 a 05/01/2027."));
    tela::preenche("edtDt1", "04012027\n");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_EQ(grade().quantidade(), 1);
}

TEST_F(ListaDePedidos, FebruaryAskedForInJanuaryIsTheNextForDeliveriesAndTheLastForWhatWasOrdered)
{
    AjustaRelogio(QDateTime({2027, 1, 4}, {10, 0}));
    abre();
    tela::preenche("edtDt1", "0102\n");
    tela::preenche("edtDt2", "2802\n");
    // The dates are typed without a year. Seen from 4 January 2027, the next February is in 2027
    // and the last one in 2026. Going back to Entrega shows that the year is worked out again at
    // each change of period.
    for (const auto& [periodo, ano] : {std::pair{"Entrega", "2027"}, {"Emissão", "2026"}, {"Entrega", "2027"}}) {
        tela::controle<QComboBox>("boxPeriodo").setCurrentText(periodo);
        EXPECT_EQ(tela::texto("edtDt1") + " " + tela::texto("edtDt2"), QString("01/02/%1 28/02/%1").arg(ano));
    }
}

TEST_F(ListaDePedidos, TheItemsTotalAddsUpTheCentsOfEachLine)
{
    // Half a kilo at 1,33 is 0,67.
    gravaPedido({ItemDe(1, 0.5_rs, 1.33_rs), ItemDe(2, 0.5_rs, 1.33_rs)});
    // Each line rounds 0.665 to 0.67, which makes 1.34; rounding only the sum would give 1.33.
    EXPECT_THAT(
        linhas("SELECT valor, total_itens FROM (" + ConsultaDePedidos({.inicio = Hoje(), .fim = Hoje()}) + ") t"),
        ElementsAre("1.34|1.34"));
}

TEST_F(ListaDePedidos, DeliveryAndNatureChangeInAnyPositionAndTheDateOnlyForward)
{
    emBoleto();
    CancelaVenda(banco, emBoleto(), 1, {});
    abre();
    tela::aoAbrir<TFormAt_PedDataEntrega>([&](auto&) {
        // Yesterday is refused and the dialog stays open, so the second round can type a date
        // three days ahead.
        for (const int dias : {-1, 3}) {
            tela::preenche("edtDt", Hoje().addDays(dias).toString("ddMMyyyy"));
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        }
    });
    opera(dataDeEntrega);
    EXPECT_TRUE(operador.viu("Data de reajuste não pode ser menor"));

    // The nature is changed for one order at a time, while the delivery status may be set for
    // both, the cancelled one included.
    grade().selectAll();
    opera(natureza);
    EXPECT_EQ(ultimaMensagem(), "Para esta função selecione apenas um pedido.");
    grade().selectAll();
    opera(entrega, [&] {
        operador.escolhera("Status da Entrega", OpcaoEscolhida{3});
        operador.responde("Confirma atualização", true);
    });
    // The cancelled order is last and takes the nature 'B'. Its delivery date stays empty, because
    // the date was set while order 1 was the current row.
    grade().Ultimo();
    opera(natureza, [&] {
        operador.escolhera("Natureza do Pedido", OpcaoEscolhida{1});
        operador.responde("Confirma alteração", true);
    });
    EXPECT_THAT(linhas("SELECT entrega, tipo, dtentrega - current_date FROM at_pedido ORDER BY codigo"),
                ElementsAre("T|F|3", "T|B|"));
    grade().clearSelection();
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(ultimaMensagem(), "Selecione pelo menos um pedido da lista.");
}

TEST_F(ListaDePedidos, TheOtherScreensOpenOnlyForAnOrderThatMayUseThem)
{
    GravaConfig({{"At_AlterVendPed", "TRUE"}, {"AtTravarSemRomaneio", "TRUE"}});
    QStringList abertas;
    // These registrations put recorders in the place of the real screens, so a key that is refused
    // leaves no entry in abertas.
    RegistraTela<TelaLancamentoPedido>([&](const auto& t) {
        abertas << "entrada " + QString::number(t.venda);
        return QList<int>();
    });
    RegistraTela<TelaFechamentoPedido>([&](const auto& t) { abertas << "fechamento " + QString::number(t.venda); });
    // Name and number of labels are joined: 2.5 kg of product 6 ask for 2 labels, hence the KG2
    // expected below.
    RegistraTela<TelaEtiquetasDeProdutos>(
        [&](const auto& t) { abertas << t.registros[0].nome + QString::number(t.registros[0].quant); });
    gravaPedido({ItemDe(6, 2.5_rs, 39.9_rs)});
    emBoleto([](tve_Venda& p) { p.posicao = "X"; });
    const auto resposta = [&](QKeyCombination tecla) {
        tela::tecla(tecla);
        return ultimaMensagem();
    };
    tela::mostra(form.emplace());
    tela::tecla(Qt::Key_F5);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    tela::tecla(Qt::Key_Return);
    tela::tecla(Qt::CTRL | Qt::Key_E);
    EXPECT_THAT(resposta(Qt::Key_F8), Contem("sem vinculo de romaneio"));
    // A manifest in position 'C' does not count as a link. Once it is 'A', the same F8 opens the
    // closing.
    banco.executaRoteiro(
        "INSERT INTO at_rneio (codigo, posicao) VALUES (1, 'C'); INSERT INTO at_rneioi VALUES (1, 1, 'P')");
    EXPECT_THAT(resposta(Qt::Key_F8), Contem("sem vinculo de romaneio"));
    banco.ExecutaSQL("UPDATE at_rneio SET posicao = 'A'");
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(abertas, ElementsAre("entrada 0", "entrada 1", "QUEIJO MUSSARELA KG2", "fechamento 1"));

    tela::aoAbrir<TFormVndAlteraCliVendor>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::Key_F9);
    const int cliente = banco.escalar("SELECT resp FROM venda WHERE codigo = 1").inteiro();
    // The customer is changed while the invoice form is open, and F7 must refuse to save what was
    // loaded before. He is put back afterwards, so that the second attempt can go through.
    tela::aoAbrir<TFormFisco_NfReg>([&](auto&) {
        AlteraClienteEVendedor(banco, 1, {.cliente = 2});
        EXPECT_THAT(resposta(Qt::Key_F7), Contem("foi alterado por"));
        operador.responde("abandonar o lançamento", true);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    AlteraClienteEVendedor(banco, 1, {.cliente = cliente});
    tela::aoAbrir<TFormFisco_NfReg>([&](auto&) {
        // The invoice is saved but not sent. It is linked to the order all the same, which is why
        // F9 is refused next.
        operador.responde("Deseja processar a NF-e", false);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    EXPECT_THAT(resposta(Qt::Key_F9), Contem("Existe uma Nota Fiscal vinculada"));
    // The last order is external ('X'), and neither F9 nor F8 may work on it until it is confirmed
    // as a sale.
    grade().Ultimo();
    EXPECT_THAT(resposta(Qt::Key_F9), Contem("pedidos EXTERNOS"));
    EXPECT_THAT(resposta(Qt::Key_F8), Contem("F6, F7 e \"Confirmar o Pedido Externo para Venda\""));

    // Printing has no such limits: both orders come out, this time on the printer in place 2 of
    // the menu.
    operador.escolhera("Imprimir", OpcaoEscolhida{1});
    operador.responde("Confirma emissão dos pedidos listados?", true);
    operador.escolhera("Impressora", OpcaoEscolhida{2});
    tela::tecla(Qt::Key_F7);
    ASSERT_EQ(impressos.registros.size(), 2);
    EXPECT_EQ(impressos.registros[1].destino->impressora, "Bobina");
}

TEST_F(ListaDePedidos, SeveralStoresPrintOneGroupEachAndAnOrderOpensInItsOwn)
{
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'LOJA NORTE')");
    SessaoAtual().multiLojas = SessaoAtual().multiAnalise = true;
    // Store 1 comes between the two orders of store 2, so a report that merely began a group at
    // each change of store would name store 2 twice. Its group must add up to 1,900 of the 2,850.
    for (const int loja : {2, 1, 2})
        emBoleto([=](tve_Venda& p) { p.codFil = loja; });
    abre();
    tela::tecla(Qt::CTRL | Qt::Key_P);
    EXPECT_EQ(impressos.texto().count("Filial: 2.LOJA NORTE"), 1);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("1.900,00"), Contem("2.850,00")));

    // While the entry is open the order's own store, 2, must be the current one, and the session
    // must be back at store 1 once it closes.
    int aberta = 0;
    RegistraTela<TelaLancamentoPedido>([&](const auto&) {
        aberta = CodFilialAtual();
        return QList<int>();
    });
    tela::tecla(Qt::Key_F6);
    EXPECT_EQ(std::pair(aberta, CodFilialAtual()), std::pair(2, 1));
    tela::tecla(Qt::CTRL | Qt::Key_L);
    EXPECT_THAT(ultimaMensagem(), Contem("Indisponivel"));
}

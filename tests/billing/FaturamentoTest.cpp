/*
 * Runs lists of orders through billing, sending, printing and closing, with a scripted operator
 * and a transmitter whose answers the test chooses. A test saves orders, changes settings or
 * spoils a record, calls FaturaPedidos, ImprimeFaturamento or FechaPedidosEmLote, and reads the
 * tables and the last message. An order is at A while open, V once billed, F once closed and C
 * when cancelled. Order numbers count from 1 in the order of saving, and the expected messages
 * name them literally, so moving a call that saves an order changes what has to be expected.
 * Answers and transmitter modes must be set before the run that meets them.
 */
#include "billing/AcoesDoPedido.h"
#include "billing/FechamentoEmLote.h"
#include "billing/NFeDoPedido.h"
#include "billing/support/TesteDeFaturamento.h"
#include "core/ArquivoDeTexto.h"
#include "core/Consumidor.h"
#include "core/Sessao.h"
#include "finance/Telas.h"
#include "finance/boleto/Boletos.h"
#include "platform/Arquivos.h"
#include "sales/Cancelamento.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "sales/pedido/Fechamento.h"
#include "sales_list/NFeDeVendas.h"
#include "support/CaboDeRede.h"
#include "support/OutroProcesso.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

class Faturamento : public TesteDeFaturamento {
protected:
    // Receivable 900 is left out, so a test in which nothing is charged sees an empty list.
    QStringList recebiveis() { return linhas("SELECT valor FROM receber WHERE codigo <> 900 ORDER BY codigo"); }
    QStringList notas() { return linhas("SELECT nfe_sit FROM fc_nf ORDER BY codigo"); }

    // Earlier prints are dropped first, so what is counted afterwards belongs to this call alone.
    // Both answers are set before ImprimeFaturamento, which asks for them while it runs. Option 0
    // prints the documents and the charges together, option 2 only the charges.
    void imprime(const QList<int>& vendas, int opcao, const ViasDoFaturamento& vias = {})
    {
        impressos.registros.clear();
        operador.escolhera("Opções para Impressão", OpcaoEscolhida{opcao});
        operador.escolhera("Impressora", OpcaoEscolhida{1});
        ImprimeFaturamento(banco, vendas, vias);
    }
};

// A percentage off the invoice is accepted only if the charge can come down with it. Without
// NFLumarel the boleto order is refused, while the bonus order passes because it charges nothing.
// One refused order holds back the whole list before anything is written, so both stay at A.
TEST_F(Faturamento, AReductionServesOnlyWhereTheChargeFollowsTheInvoice)
{
    transmissor.liga();
    const int bonus = bonificacao(), boleto = emBoleto();
    EXPECT_THAT(falhaDe([&] {
                    FaturaPedidos(banco, {bonus, boleto}, 10);
                }),
                AllOf(Contem("Pedido nº 000002"), Not(Contem("000001")), Contem("desconto no próprio Pedido")));
    EXPECT_THAT(falhaDe([&] { FaturaPedidos(banco, {bonus}, 100); }), Contem("menos de 100%"));
    EXPECT_THAT(posicoes(), ElementsAre("A", "A"));
    EXPECT_THAT(recebiveis() + notas(), IsEmpty());

    FaturaPedidos(banco, {bonus}, 10);
    EXPECT_THAT(linhas("SELECT i.cfop, i.unitario, n.natureza, n.nfe_sit FROM fc_nfi i JOIN fc_nf n USING (codigo)"),
                ElementsAre("5910|8.99|BONIFICACAO|A"));
    EXPECT_THAT(recebiveis(), IsEmpty());

    // From here the instalments follow the invoice total, which makes the plain boleto order
    // eligible. Still refused are the orders with a down payment, with cash beside the boletos,
    // and with boletos already made. The expected text begins at the blank line before order 3,
    // which proves that order 2 is not listed.
    GravaConfig("NFLumarel", "TRUE");
    const int comEntrada = emBoleto([](tve_Venda& p) { p.entrada = 50; });
    const int comDinheiro = emBoleto([](tve_Venda& p) { p.pagtoDn = true; });
    const int comBoletos = emBoleto();
    FaturaPedido(banco, comBoletos);
    tBoletos(banco).GeraBoletosProcesso(1, comBoletos);
    EXPECT_THAT(falhaDe([&] {
                    FaturaPedidos(banco, {boleto, comEntrada, comDinheiro, comBoletos}, 10);
                }),
                Contem("\n\n   Pedido nº 000003\n   Pedido nº 000004\n   Pedido nº 000005\n"));
    // 950 less 10% is 855, and the instalments must add up to the same figure that the invoice
    // declares. The largest totnf is taken because the bonus order has an invoice too.
    FaturaPedidos(banco, {boleto}, 10);
    EXPECT_THAT(
        linhas({"SELECT sum(valor), (SELECT max(totnf) FROM fc_nf) FROM receber WHERE processo = $1", {boleto}}),
        ElementsAre("855|855"));
}

// A missing authorisation does not undo the billing: the order is at V and already charged, but
// cannot be printed. Running the same list again has to finish the NF-e without charging a second
// time.
TEST_F(Faturamento, AnOrderLeftWithoutItsNFeIsNamedAndCompletedByTheNextRun)
{
    transmissor.liga();
    for (const QString modo : {"reject 778", "silent batch"}) {
        SCOPED_TRACE(modo.toStdString());
        const int venda = emBoleto();
        transmissor.modo(modo);
        // Where no answer comes, the run waits until NfeTimeOut is over, so the limit is lowered
        // for that turn only.
        GravaConfig("NfeTimeOut", modo == "silent batch" ? "1500" : "");
        FaturaPedidos(banco, {venda});
        EXPECT_THAT(ultimaMensagem(), Contem("sem NF-e autorizada:\n\n   Pedido nº 00000" + QString::number(venda)));
        EXPECT_EQ(posicoes().last(), "V");
        EXPECT_THAT(falhaDe([&] { ImprimeFaturamento(banco, {venda}, {}); }), Contem("sem Nota Fiscal vinculada"));

        transmissor.normal();
        GravaConfig("NfeTimeOut", "");
        FaturaPedidos(banco, {venda});
        EXPECT_THAT(ultimaMensagem(), AllOf(Contem("Concluído."), Contem("use Ctrl+P")));
        // Still the three instalments of the first run; six would mean that the second run had
        // charged the order again.
        EXPECT_EQ(RecebiveisDoPedido(banco, venda).size(), 3);
    }
    // Three invoices for two orders. The refused one stays as R beside the new one that replaced
    // it, while the unanswered one is completed in its own row, so the transmitter counts two
    // authorisations.
    EXPECT_THAT(notas(), ElementsAre("R", "A", "A"));
    EXPECT_EQ(transmissor.autorizadas().size(), 2);
}

// Order 1 fails through its goods and the run goes on to order 2. Order 3 fails through its
// customer's documents and ends the run, so order 4 is never reached and stays at A. Orders 1 and
// 3 are at V all the same, because an order is billed before its NF-e is tried.
TEST_F(Faturamento, TheFormsRefusalLetsTheRunGoOnButACustomerWithoutDocumentsStopsIt)
{
    transmissor.liga();
    banco.executaRoteiro(
        "UPDATE estoque SET piscof = 0 WHERE codigo = 4; UPDATE cliente SET cpfcgc = '', municipio = 0 WHERE codigo = 2");
    const QList<int> vendas{gravaPedido({ItemDe(4, 1, 12)}), emBoleto(),
                            emBoleto([&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 2); }), emBoleto()};
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(ultimaMensagem(),
                AllOf(Contem("parou neste pedido:\n\nPedido nº 000003 - JOAO"), Contem("000004 - Aberto"),
                      Contem("   Pedido nº 000001\n   Pedido nº 000003"), Contem("PIS/COFINS não informado"),
                      Contem("   CPF/CNPJ não informado.\n   UF não informado ou inválido.")));
    EXPECT_THAT(posicoes(), ElementsAre("V", "V", "V", "A"));
    EXPECT_THAT(notas(), ElementsAre("A"));

    // Without a number of instalments there is nothing to charge by, so this order fails at the
    // billing itself and stays at A, unlike those above that failed only at the NF-e.
    FaturaPedidos(banco, {emBoleto([](tve_Venda& p) { p.nParcelas = 0; })});
    EXPECT_TRUE(operador.viu("Número de parcelas"));
    EXPECT_EQ(posicoes().last(), "A");

    // A missing address holds back its own order only: the second A belongs to the order after it.
    // Once the address is filled in, billing the same order again brings the third.
    banco.ExecutaSQL("UPDATE cliente SET endereco = '' WHERE codigo = 6");
    const int semEndereco = emBoleto([&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 6); });
    FaturaPedidos(banco, {semEndereco, emBoleto()});
    EXPECT_TRUE(operador.viu("O cadastro de 6.CLARA NOGUEIRA DIAS não tem o endereço."));
    EXPECT_THAT(notas(), ElementsAre("A", "A"));
    banco.ExecutaSQL("UPDATE cliente SET endereco = 'RUA A' WHERE codigo = 6");
    FaturaPedidos(banco, {semEndereco});
    EXPECT_THAT(notas(), ElementsAre("A", "A", "A"));
}

TEST_F(Faturamento, AfterThreeRefusalsItAsksOnceAndFromTenOrdersOnTheReasonsAreInAFile)
{
    QStringList arquivo;
    // The editor is replaced by a function that keeps the lines of the file it is given. If
    // arquivo is still empty after a run, no file was opened.
    DefineEditorDeTexto([&](const QString& nome) { return !(arquivo = LeLinhas(nome)).isEmpty(); });
    transmissor.liga();
    transmissor.modo("reject 778");
    QList<int> vendas;
    for (int pedido = 1; pedido <= 12; ++pedido)
        vendas << gravaPedido({ItemDe(2, 1, 20)});
    // Answering no ends the run after the third refusal, so order 4 is still open. Three orders
    // are few enough for the message itself to carry the reasons.
    operador.responde("As 3 últimas NF-e foram recusadas", false);
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(notas(), ElementsAre("R", "R", "R"));
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("000004 - Aberto"), Contem("000003 - RESTAURANTE")));
    EXPECT_THAT(arquivo, IsEmpty());

    // All 12 orders are again without an NF-e, and three refusals leave 9 waiting when the
    // question comes. After the yes the run goes through to the end, so the file holds 12 refusals
    // and the message only their number.
    operador.responde("Pedidos que ainda esperam pela NF-e: 9", true);
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("Avisos de 12 pedidos"), Not(Contem("RESTAURANTE"))));
    EXPECT_THAT(arquivo.filter("778 - Rejeição"), testing::SizeIs(12));
    EXPECT_TRUE(arquivo.contains("Pedido nº 000012 - RESTAURANTE SABOR DA TERRA LTDA:"));
}

// An unreachable authority would fail every following order in the same way, so the question comes
// after one order and not after three. Answering no leaves the other two unbilled.
TEST_F(Faturamento, WhenTheTransmitterCannotReachTheAuthorityItAsksAfterTheFirst)
{
    transmissor.liga();
    transmissor.modo("error receipt");
    const QList<int> vendas{emBoleto(), emBoleto(), emBoleto()};
    operador.responde("A NF-e não chegou à SEFAZ", false);
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(posicoes(), ElementsAre("V", "A", "A"));
}

TEST_F(Faturamento, WhatWasSaidOfAnOrderIsToldAlsoWhenTheServerGoesAway)
{
    transmissor.liga();
    banco.ExecutaSQL("UPDATE estoque SET piscof = 0 WHERE codigo = 4");
    const QList<int> vendas{gravaPedido({ItemDe(4, 1, 12)}), emBoleto(), emBoleto()};
    // The database is reached through cabo from here on, so that the test can cut the connection
    // in the middle of a run.
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    DefineReacaoAConexaoPerdida([&] { banco.fecha(); });
    // The index counts from 0, so the cut comes at the second order, when the first has already
    // left its warning. That warning must be in the error beside the order at which the run
    // stopped.
    const auto corta = [&](int indice, const PedidoDoLote&) {
        if (indice == 1)
            cabo.fica(CaboDeRede::Estado::Cortado);
    };
    EXPECT_THAT(falhaDe([&] { FaturaPedidos(banco, vendas, 0, corta); }),
                AllOf(Contem("parou neste pedido:\n\nPedido nº 000002 - RESTAURANTE"),
                      Contem("Pedido nº 000001 - RESTAURANTE"), Contem("PIS/COFINS não informado")));
    DefineReacaoAConexaoPerdida({});
    EXPECT_EQ(operador.mensagens.size(), 2);

    cabo.fica(CaboDeRede::Estado::Ligado);
    ASSERT_TRUE(banco.reconecta());
    // Two invoices for three orders: the goods of order 1 still have no PIS/COFINS, while orders 2
    // and 3 are completed after the interruption.
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(notas(), ElementsAre("A", "A"));
}

// Each failure costs one document and not the whole order. Order 2 loses its DANFE with the
// deleted XML but prints its boletos; order 3 has no account for boletos but prints its DANFE.
// That leaves two of each.
TEST_F(Faturamento, AFailedDocumentKeepsNoOtherOrderFromBeingPrinted)
{
    transmissor.liga();
    banco.ExecutaSQL("UPDATE cliente SET at_banco = 77 WHERE codigo = 1");
    const QList<int> vendas{emBoleto(), emBoleto(), emBoleto([&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 1); })};
    FaturaPedidos(banco, vendas);
    // The list counts from 0, so this is the key of the second order's invoice.
    const QString chave = linhas("SELECT nfe_key FROM fc_nf ORDER BY codigo").value(1);
    for (const QString& xml : ListaArquivos(transmissor.backup(), chave + "-procNFe.xml", Subpastas::Sim))
        QFile::remove(xml);
    imprime(vendas, 0);
    EXPECT_THAT(ultimaMensagem(),
                AllOf(Contem("Pedido nº 000002 - RESTAURANTE"), Contem("XML da NF-e não encontrado"),
                      Contem("Pedido nº 000003 - MARIA"), Contem("Conta de cobrança 77 não encontrada"),
                      Not(Contem("000001"))));
    EXPECT_EQ(impressos.registros.size(), 2) << "the boletos of the first two";
    EXPECT_EQ(transmissor.danfes(2).size(), 2);
}

TEST_F(Faturamento, TheEndNamesTheTaxesThatTheNFeAddsAndTheOrderDoesNotCharge)
{
    transmissor.liga();
    // The goods come to 100 x 10 = 1000. The base for substitution is 1000 plus 40%, 1400, of
    // which 18% is 252; less the 180 of the sale's own ICMS, 72 remain. Hence invoices of 1072,
    // and 144 for the two orders.
    banco.executaRoteiro(R"(
        INSERT INTO aliquota (codigo, valor) VALUES (90, 18);
        INSERT INTO estcfop (codigo, cfoptribe, cfoptribi, cfopste, cfopsti, cst, aliqicms, mvast)
        VALUES (3, 5102, 6102, 5403, 6403, '010', 90, 40))");
    // A saved order is paid in cash unless changed, so swapping the two flags turns it into one
    // paid by boleto.
    const auto vende = [&] {
        return gravaPedido({ItemDe(3, 100, 10)}, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoBo); });
    };
    const QList<int> vendas{vende(), emBoleto(), vende()};
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(linhas("SELECT totnf FROM fc_nf ORDER BY codigo"), ElementsAre("1072", "950", "1072"));
    EXPECT_THAT(ultimaMensagem(),
                AllOf(Contem("Concluído."), Contem("R$ 144,00 ao todo:\n\n   Pedido nº 000001\n   Pedido nº 000003")));

    entraComo(1);
    // The first order is closed with a surcharge of 72, paid in cash, which is just what its
    // invoice added. It therefore leaves the list of uncharged taxes, and only the last order
    // stays on it.
    FechamentoPedido fechamento(banco, vendas.first());
    PagamentoDoPedido pagamento = fechamento.pagamentoInicial();
    pagamento.descAcres = pagamento.valores[Especie::dinheiro] = 72;
    fechamento.confere(pagamento);
    fechamento.ProcessaFechamento(pagamento);
    EXPECT_EQ(ImpostosNaoCobrados(banco, vendas).keys(), QList{vendas.last()}) << "the first was charged for them";

    // With the instalments following the invoice, the added tax is charged as well, and there is
    // nothing left to name.
    GravaConfig("NFLumarel", "TRUE");
    FaturaPedidos(banco, {vende()});
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("Concluído."), Not(Contem("substituição"))));
}

TEST_F(Faturamento, AnOrderOfACustomerWithoutRegistrationIsNeitherInvoicedNorCharged)
{
    QList<int> manuais;
    // A recorder takes the place of the closing screen, so manuais lists the orders that the batch
    // handed to a person instead of closing them itself.
    RegistraTela<TelaFechamentoPedido>([&](const auto& tela) { manuais << tela.venda; });
    entraComo(1);
    transmissor.liga();
    const int venda = emBoleto([&](tve_Venda& p) { vnd_CarregaCliente(banco, p, consumidorSemCadastro); });
    FaturaPedidos(banco, {venda});
    // In the billing the operator is told to cancel the order, whereas GerarNfe called directly
    // gives the advice for a sale at the till. The two texts must not be mixed up.
    EXPECT_TRUE(operador.viu("O pedido não tem cliente. Cancele-o na lista de pedidos (F3)"));
    EXPECT_FALSE(operador.viu("venda a mercadoria no caixa"));
    EXPECT_THAT(falhaDe([&] { GerarNfe(banco, venda, true); }), Contem("venda a mercadoria no caixa"));
    EXPECT_THAT(falhaDe([&] { GeraNFeDeVendas(banco, {venda}); }), Contem("não tem cliente."));
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {venda}));
    EXPECT_EQ(manuais, QList{venda}) << "somebody must say how it was paid";
    EXPECT_THAT(recebiveis(), IsEmpty());
}

TEST_F(Faturamento, TwoWorkstationsBillEachOrderOnce)
{
    transmissor.liga();
    const QList<int> vendas{emBoleto(), emBoleto(), emBoleto(), emBoleto()};
    const pid_t outra = EmOutroProcesso([&] {
        qputenv("TMPDIR", QFile::encodeName(pasta));
        // The other process opens a connection of its own, since two processes cannot talk to
        // PostgreSQL over the same one.
        banco.reconecta();
        FaturaPedidos(banco, vendas);
    });
    FaturaPedidos(banco, vendas);
    EXPECT_EQ(SaidaDe(outra), 0);
    // Both processes work through the same four orders at once. Three instalments adding up to 950
    // for each order show that neither repeated what the other had done; six adding up to 1900
    // would be a double charge.
    EXPECT_THAT(linhas("SELECT count(*), sum(valor) FROM receber GROUP BY processo"),
                ElementsAre("3|950", "3|950", "3|950", "3|950"));
    EXPECT_THAT(notas(), ElementsAre("A", "A", "A", "A")) << operador.mensagens.join(u'\n').toStdString();
    EXPECT_EQ(transmissor.autorizadas().size(), 4);
}

// The order on account is charged only at its closing unless EcfEmitirCarne is on, so the first
// run writes nothing and names it. With the setting on, 950 is split into 316.67, 316.67 and
// 316.66, the last taking the missing cent. The bonus order adds no instalment in either run.
TEST_F(Faturamento, OrdersWithoutAnNFePrintThemselvesAndFreeGoodsAreNotCharged)
{
    GravaConfig("NaoGeraNFeBonificacao", "TRUE");
    const int emCarteira = emBoleto([](tve_Venda& p) {
        p.tipo = "O";
        std::swap(p.pagtoBo, p.pagtoCc);
    });
    const QList<int> vendas{emCarteira, bonificacao()};
    quitacaoHomonima(emCarteira);
    FaturaPedidos(banco, vendas);
    EXPECT_EQ(
        ultimaMensagem(),
        "Concluído.\n\nPedidos em carteira, cheque, cartão ou crédito, que só são cobrados ao serem fechados (F8):\n\n"
        "   Pedido nº 000001");
    EXPECT_THAT(recebiveis() + notas(), IsEmpty());
    GravaConfig("EcfEmitirCarne", "TRUE");
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(recebiveis(), ElementsAre("316.67", "316.67", "316.66"));

    // Gives the first word of each printed title, in printing order, and checks the printer and
    // the text of every print on the way.
    const auto titulos = [&] {
        QStringList lista;
        for (const auto& registro : impressos.registros) {
            EXPECT_EQ(registro.destino->impressora, "Laser");
            EXPECT_THAT(registro.impresso.texto(), Not(Contem("55,00")));
            lista << registro.impresso.titulo.section(u' ', 0, 0);
        }
        return lista;
    };
    // Two copies of the carnê and one of the order are expected for order 1. The bonus order has
    // no debt and prints only itself.
    imprime(vendas, 0, {.carne = 2});
    EXPECT_THAT(titulos(), ElementsAre("PEDIDO", "Carnê", "Carnê", "PEDIDO"));
    imprime(vendas, 1, {.outros = 0});
    EXPECT_THAT(titulos(), IsEmpty());
    imprime(vendas, 2);
    EXPECT_THAT(titulos(), ElementsAre("Carnê"));
}

// The first order has only services, 2 x 15 + 12 = 42, and gets no NF-e. The second mixes goods of
// 60 with services of 30: its invoice does not cover the whole charge, so a reduction is refused
// for it. Although NFLumarel is on, its instalments still add up to 90.
TEST_F(Faturamento, ServicesNeedNoInvoiceAndKeepTheirInstalments)
{
    transmissor.liga();
    GravaConfig("NFLumarel", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET un = 'SE', tipo = '00' WHERE codigo = 4");
    const auto porBoleto = [&](const QList<NovoItem>& itens) {
        return gravaPedido(itens, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoBo); });
    };
    const int servicos = porBoleto({ItemDe(16, 2, 15), ItemDe(4, 1, 12)});
    const int misto = porBoleto({ItemDe(2, 3, 20), ItemDe(16, 2, 15)});
    EXPECT_THAT(falhaDe([&] {
                    FaturaPedidos(banco, {servicos, misto}, 10);
                }),
                AllOf(Contem("000002"), Not(Contem("000001"))));
    FaturaPedidos(banco, {servicos, misto});
    EXPECT_THAT(ultimaMensagem(), Contem("Concluído."));
    EXPECT_THAT(notas(), ElementsAre("A"));
    EXPECT_THAT(linhas("SELECT processo, sum(valor) FROM receber GROUP BY 1 ORDER BY 1"), ElementsAre("1|42", "2|90"));
}

TEST_F(Faturamento, TheBatchClosesByItselfOnlyWhatIsPaidInOnePlainSpecies)
{
    QList<int> manuais;
    RegistraTela<TelaFechamentoPedido>([&](const auto& tela) { manuais << tela.venda; });
    entraComo(1);
    // In order of saving: cash, on account, cheque, boleto with cash beside it, bonus, and boleto.
    // The first two are closed by the batch, the next three go to the screen, and the last is
    // cancelled below, so it is only named.
    const QList<int> vendas{gravaPedido({ItemDe(1, 1, 10)}),
                            emBoleto([](tve_Venda& p) { std::swap(p.pagtoBo, p.pagtoCc); }),
                            emBoleto([](tve_Venda& p) { std::swap(p.pagtoBo, p.pagtoCh); }),
                            emBoleto([](tve_Venda& p) { p.pagtoDn = true; }),
                            bonificacao(),
                            emBoleto()};
    banco.ExecutaSQL("UPDATE at_pedido SET posicao = CASE WHEN codigo = $1 THEN 'C' ELSE 'V' END", {vendas.last()});
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, vendas));
    EXPECT_EQ(manuais, vendas.mid(2, 3));
    EXPECT_THAT(posicoes(), ElementsAre("F", "F", "V", "V", "V", "C"));
    EXPECT_THAT(linhas("SELECT especie, valor FROM at_pedpg ORDER BY codigo"), ElementsAre("DN|10", "CC|950"));
    EXPECT_THAT(recebiveis(), ElementsAre("316.67", "316.67", "316.66"));
    EXPECT_THAT(ultimaMensagem(), Contem("000006 - Cancelado"));

    const int semParcelas = emBoleto([](tve_Venda& p) {
        p.nParcelas = 0;
        p.posicao = "V";
    });
    // This list is read before the order changes and is used again further down, where it has to
    // be out of date.
    const QList<PedidoDoLote> listado = LePedidosDoLote(banco, {semParcelas});
    const int aVista = gravaPedido({ItemDe(1, 1, 10)}, [](tve_Venda& p) { p.posicao = "V"; });
    FechaPedidosEmLote(banco, listado + LePedidosDoLote(banco, {aVista}));
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("   Pedido nº 000007 - Faturado"), Contem("   Número de parcelas")));
    EXPECT_THAT(posicoes().mid(6), ElementsAre("V", "F"));
    EXPECT_THAT(linhas("SELECT count(*) FROM at_pedpg"), ElementsAre("3"));

    // The number of instalments is put right, so the only obstacle left is the version, which has
    // moved on since listado was read. The batch must refuse to close an order that it saw in an
    // older state.
    banco.ExecutaSQL("UPDATE at_pedido SET parcela = 3");
    AvancaVersao(banco, TipoDeDocumento::Pedido, {semParcelas});
    FechaPedidosEmLote(banco, listado);
    EXPECT_THAT(ultimaMensagem(), Contem("foi alterado por"));
    EXPECT_EQ(posicoes()[6], "V");
    SessaoAtual().usuario.direitos.proibe(direitoDeFecharPedidos);
    EXPECT_THAT(falhaDe([&] { FechaPedidosEmLote(banco, listado); }), Contem("Área Restrita"));
}

// Of the 110 sold, 100 come from stock and 10 have to be produced, which takes 8 of item 15.
// Cancelling undoes both halves: the 100 return, and so do the 8, with no trace of the 10 made in
// between.
TEST_F(Faturamento, TheBatchProducesWhatAnOrderLeftTheStoreShortOf)
{
    GravaConfig("Ecf_ProdAuto", "TRUE");
    entraComo(1);
    const int venda = gravaPedido({ItemDe(14, 110, 1)}, [](tve_Venda& p) { p.posicao = "V"; });
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {venda}));
    const Sql saldos("SELECT codprod, qtl FROM estqt WHERE codprod IN (14, 15) ORDER BY 1");
    EXPECT_THAT(linhas(saldos), ElementsAre("14|0", "15|92"));
    CancelaVenda(banco, venda, 1, {});
    EXPECT_THAT(linhas(saldos), ElementsAre("14|100", "15|100"));
}

TEST_F(Faturamento, AnOrderWithMoreGoodsThanItsInvoiceIsNamedAndLeftAsItIs)
{
    transmissor.liga();
    entraComo(1);
    const auto acrescenta = [&](int venda, const NovoItem& item) {
        tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        vnd_IncluiItem(pedido, item);
        vnd_TotalizaVenda(pedido);
        vnd_GravaPedido(banco, pedido);
    };
    const int comMercadoria = gravaPedido({ItemDe(2, 5, 20)}), comServico = gravaPedido({ItemDe(2, 5, 20)});
    FaturaPedidos(banco, {comMercadoria, comServico});
    // Puts the invoiced orders back to open so that they can be changed and billed again. Only the
    // added goods count against the NF-e; the service added to order 2 does not, so that order
    // goes through.
    banco.ExecutaSQL("UPDATE at_pedido SET posicao = 'A'");
    acrescenta(comMercadoria, ItemDe(2, 1, 20));
    acrescenta(comServico, ItemDe(16, 1, 15));

    FaturaPedidos(banco, {comMercadoria, comServico});
    EXPECT_THAT(ultimaMensagem(),
                AllOf(Contem("mais mercadorias que a sua NF-e"), Contem("000001"), Not(Contem("000002"))));
    EXPECT_THAT(posicoes(), ElementsAre("A", "V"));
    banco.ExecutaSQL("UPDATE at_pedido SET posicao = 'V'");
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {comMercadoria, comServico}));
    EXPECT_THAT(ultimaMensagem(), Contem("mais mercadorias que a sua NF-e"));
    EXPECT_THAT(posicoes(), ElementsAre("V", "F"));
}

TEST_F(Faturamento, AnInvoiceStillToBeSentIsNotSentForAnOrderWhoseGoodsChangedSince)
{
    transmissor.liga();
    entraComo(1);
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    ASSERT_NE(GerarNfe(banco, venda, false), 0);
    // Replaces the order's item by one of another quantity, as an edit by the user would. The
    // invoice made before still states 5 pieces, so 4 is too few and 6 too many; in both cases
    // nothing is sent and the order stays open.
    const auto troca = [&](Currency quant) {
        tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        ASSERT_TRUE(vnd_CancelaItem(banco, pedido, pedido.itens.first().seq, false));
        vnd_IncluiItem(pedido, ItemDe(2, quant, 20));
        vnd_TotalizaVenda(pedido);
        vnd_GravaPedido(banco, pedido);
    };
    for (const auto& [quant, motivo] : {std::pair{4, "menos mercadorias que a sua NF-e"}, {6, "mais mercadorias"}}) {
        troca(quant);
        FaturaPedidos(banco, {venda});
        EXPECT_THAT(ultimaMensagem(), AllOf(Contem(motivo), Contem("000001")));
        EXPECT_THAT(posicoes() + notas(), ElementsAre("A", ""));
    }

    // Once the old invoice is voided it no longer binds the order, and a new one is made for the
    // present goods: 6 x 20 = 120 beside the voided 100.
    banco.ExecutaSQL("UPDATE fc_nf SET posicao = 'C', nfe_sit = 'I'");
    FaturaPedidos(banco, {venda});
    EXPECT_THAT(linhas("SELECT nfe_sit, totitens FROM fc_nf ORDER BY codigo"), ElementsAre("I|100", "A|120"));
}

// Both invoices are made 10% cheaper and left unsent. The later run passes no reduction, yet order
// 1 is charged 855 because its invoice says so. Order 2 changed after its invoice was made, so the
// agreement no longer holds and it is named instead.
TEST_F(Faturamento, InstalmentsFollowAnInvoiceThatWasMadeCheaperAndWaitsToBeSentUnlessTheOrderChangedSince)
{
    transmissor.liga();
    entraComo(1);
    GravaConfig("NFLumarel", "TRUE");
    const int igual = emBoleto(), mudado = emBoleto();
    for (const int venda : {igual, mudado})
        ASSERT_NE(GerarNfe(banco, venda, false, 10), 0);
    AvancaVersao(banco, TipoDeDocumento::Pedido, {mudado});
    // Puts the change a full minute ahead, so that it counts as later than the invoice although
    // both were made almost at once.
    banco.ExecutaSQL("UPDATE docversao SET dtstatus = dtstatus + interval '1 minute'");
    FaturaPedidos(banco, {igual, mudado});
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("cobram mais"), Contem("000002"), Not(Contem("000001"))));
    EXPECT_THAT(linhas("SELECT processo, sum(valor) FROM receber GROUP BY 1"), ElementsAre("1|855"));
}

TEST_F(Faturamento, AnOrderThatGotDearerThanItsInvoiceIsNamedAndLeftAsItIs)
{
    transmissor.liga();
    entraComo(1);
    const QList<int> vendas{gravaPedido({ItemDe(2, 5, 20)}), gravaPedido({ItemDe(2, 5, 20), ItemDe(16, 1, 15)})};
    FaturaPedidos(banco, vendas);
    EXPECT_EQ(ultimaMensagem(), "Concluído.");
    // The price goes from 20 to 22 while the quantity stays 5, so only the value, 110 against the
    // invoiced 100, can give the order away. Order 2 also charges more than its NF-e, but the
    // difference of 15 is a service and is allowed.
    banco.executaRoteiro("UPDATE razaloja SET unitario = 22 WHERE processo = '1' AND codigo = 2;"
                         "UPDATE venda SET valor = 110 WHERE codigo = 1");
    FaturaPedidos(banco, vendas);
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("cobram mais do que a sua NF-e declara"), Not(Contem("000002"))));
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, vendas));
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("cobram mais do que a sua NF-e declara"), Not(Contem("000002"))));
    EXPECT_THAT(posicoes(), ElementsAre("V", "F"));
}

TEST_F(Faturamento, TheBatchRecordsWhatTheBoletosWereRaisedToAndNamesThoseThatAreMissing)
{
    entraComo(1);
    GravaConfig("NFLumarel", "TRUE");
    const int venda = emBoleto();
    FaturaPedido(banco, venda);
    // Raises the first instalment by 10 after the billing. The closing has to take over the 960
    // now owed: payment and sale both show it, and the discount shrinks from 50 to 40.
    banco.ExecutaSQL("UPDATE receber SET valor = valor + 10, valorab = valorab + 10 WHERE parcela = 1");
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {venda}));
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("use Ctrl+B em cada um"), Contem("000001")));
    EXPECT_THAT(linhas("SELECT g.valor, v.valor, descacres FROM venda v JOIN at_pedpg g USING (codigo)"),
                ElementsAre("960|960|-40"));
}

TEST_F(Faturamento, ADebtThatASupervisorCancelledIsNotWrittenAgain)
{
    entraComo(1);
    const auto outros = [](tve_Venda& p) { p.tipo = "O"; };
    const int renegociado = emBoleto(outros), foiBonus = emBoleto(outros);
    for (const int venda : {renegociado, foiBonus})
        FaturaPedido(banco, venda);
    // Both debts are cancelled, but only the first by a supervisor. That one must stay cancelled,
    // while the second is charged anew because nobody decided against it.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = CASE processo WHEN $1 THEN 1 ELSE 0 END",
                     {renegociado});
    const auto abertos = [&] { return linhas("SELECT DISTINCT processo FROM receber WHERE posicao = 'AB'"); };
    FaturaPedidos(banco, {renegociado, foiBonus});
    EXPECT_THAT(ultimaMensagem(), AllOf(Contem("não cobrados de novo"), Contem("000001"), Not(Contem("000002"))));
    EXPECT_THAT(abertos(), ElementsAre("2"));
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {renegociado}));
    EXPECT_THAT(ultimaMensagem(), Contem("não cobrados de novo"));
    EXPECT_THAT(posicoes(), ElementsAre("F", "V"));
    EXPECT_THAT(abertos(), ElementsAre("2"));

    QList<int> manuais;
    RegistraTela<TelaFechamentoPedido>([&](const auto& tela) { manuais << tela.venda; });
    // With only the third instalment cancelled by the supervisor, the two open ones no longer
    // cover the order. The batch cannot tell how the rest was settled, so it hands the order to
    // the screen.
    const int emParte = emBoleto(outros);
    FaturaPedido(banco, emParte);
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE processo = $1 AND parcela = 3", {emParte});
    FechaPedidosEmLote(banco, LePedidosDoLote(banco, {emParte}));
    EXPECT_EQ(manuais, QList{emParte}) << "somebody must say how the third instalment was paid";
}

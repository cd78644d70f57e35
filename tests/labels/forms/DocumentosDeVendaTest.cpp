/*
 * Prints orders, till sales and consignments through the layouts that the shop has configured, and
 * reads the printed text. Each test registers the label screens and turns on the configured
 * printing, records documents through the sales and stock functions or by SQL, and calls the
 * Imprime functions. Without layouts nothing is printed and the operator is told; with several for
 * one source a list opens first.
 */
#include "core/forms/FormConsulta.h"
#include "labels/forms/RegistroDeTelas.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/pedido/Impressos.h"
#include "sales/support/TesteDePedidos.h"
#include "stock/Lancamento.h"
#include "support/Tela.h"

using testing::AllOf;
using testing::Not;

using DocumentosDeVenda = TesteDePedidos;

TEST_F(DocumentosDeVenda, AnOrderATillSaleAndAConsignmentPrintInTheShopsLayouts)
{
    RegistraTelasDeEtiquetas();
    GravaConfig({{"AtImpressaoConfiguradaPedido", "TRUE"}, {"AtImpressaoConfiguradaConsig", "TRUE"}});
    // Arguments of ItemDe are product, quantity and unit price.
    const int pedido = gravaPedido({ItemDe(2, 3, 20)});
    banco.executaRoteiro("INSERT INTO venda (codigo, codoff, resp, valor, codfil) VALUES (50, 50, 1, 30, 1);"
                         "INSERT INTO at_consig (codigo, resp, valor, codfil) VALUES (1, 4, 20, 1);"
                         "UPDATE cliente SET complem = 'AP 1204'");
    // Negative quantities are goods going out; docto ties each row to its document, sale 50 and
    // consignment 1.
    est_LancaEstoque(banco, {.codigo = 3, .movto = "VE", .docto = "50", .quant = -1, .unitario = 30});
    est_LancaEstoque(banco, {.codigo = 1, .movto = "CS", .docto = "1", .quant = -2, .unitario = 10});
    // The settings are on but no layout is loaded yet, so both calls end in a message and print
    // nothing.
    ImprimePedido(banco, pedido, true);
    ImprimeConsignacao(banco, 1);
    EXPECT_TRUE(operador.viu("emissão personalizada do Pedido.")
                && operador.viu("emissão personalizada da Consignação."));
    EXPECT_TRUE(impressos.registros.isEmpty());

    CarregaLayoutsDeExemplo(banco);
    // With false as the third argument the delivery receipt is left off, and the printer passed in
    // reaches the print job.
    ImprimePedido(banco, pedido, false, {.impressora = "Bobina"});
    EXPECT_THAT(impressos.texto(), AllOf(Contem("AZEITE"), Not(Contem("RECIBO DE ENTREGA"))));
    EXPECT_EQ(impressos.registros.last().destino->impressora, "Bobina");
    ImprimeImagemVenda(banco, 50);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("CERVEJA"), Contem("MARIA APARECIDA"), Contem("120 AP 1204 - ")));
    ImprimeConsignacao(banco, 1);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("CAFE TORRADO"), Contem("88 AP 1204 - ")));

    // A second layout for source V makes the choice list open. Leaving it with Esc prints nothing,
    // so the count stays at the three earlier documents.
    banco.ExecutaSQL("INSERT INTO etiq_cad (codigo, nome, tabela) VALUES (99, 'OUTRO', 'V')");
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Escape); });
    ImprimePedido(banco, pedido, true);
    EXPECT_EQ(impressos.registros.size(), 3);
}

TEST_F(DocumentosDeVenda, TheSampleOrderSaysWhatIsStillToBePaidAndWhetherItStands)
{
    RegistraTelasDeEtiquetas();
    CarregaLayoutsDeExemplo(banco);
    GravaConfig("AtImpressaoConfiguradaPedido", "TRUE");
    // 5 x 20 is 100; less the 10 down, three instalments of 30,00 remain.
    const int pedido = gravaPedido({ItemDe(2, 5, 20)}, [](tve_Venda& p) { p.entrada = 10, p.nParcelas = 3; });
    ImprimePedido(banco, pedido, true);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("PEDIDO Nº"), Contem(" - entrada de 10,00 - 3 x 30,00, a primeira")));
    // The down payment is still stored, but an order with tipo 'B' must not mention it, and the
    // cancelled sale changes the heading.
    banco.executaRoteiro("UPDATE at_pedido SET tipo = 'B'; UPDATE venda SET cancelado = data");
    ImprimePedido(banco, pedido, true);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("CANCELADO Nº"), Contem("Bonificação"), Not(Contem("entrada"))));
}

TEST_F(DocumentosDeVenda, TheSampleLayoutsAddUpTheLinesThatTheyPrint)
{
    RegistraTelasDeEtiquetas();
    CarregaLayoutsDeExemplo(banco);
    GravaConfig({{"AtImpressaoConfiguradaPedido", "TRUE"}, {"AtImpressaoConfiguradaConsig", "TRUE"}});
    // Chosen so that rounding shows: 0.335 x 39.9 is 13.3665, printed as 13,37, and three such
    // lines make 40,11. Adding before rounding would give 40.0995, that is 40,10, which does not
    // match the lines on paper.
    const Currency peso = 0.335_rs, preco = 39.9_rs;
    ImprimePedido(banco, gravaPedido(QList<NovoItem>(3, ItemDe(6, peso, preco))), true);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("Itens: 40,11"), Contem("Total: 40,11")));

    banco.ExecutaSQL("INSERT INTO at_consig (codigo, resp, codfil) VALUES (1, 4, 1)");
    // Three different products, because moves of the same product in a consignment are joined into
    // one line, which would be rounded only once.
    for (const int produto : {1, 2, 6})
        est_LancaEstoque(banco, {.codigo = produto, .movto = "CS", .docto = "1", .quant = -peso, .unitario = preco});
    ImprimeConsignacao(banco, 1);
    EXPECT_THAT(impressos.texto(), Contem("Total: 40,11"));
}

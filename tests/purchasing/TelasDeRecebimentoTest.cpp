/*
 * Exercises the goods-receipt screens as a buyer would: windows are shown, keys are typed, and the
 * checks read grids, messages, printouts and the tables written. The fixture registers the screens
 * and supplies helpers that fill fields, type an invoice and queue answers. Dialogs open while a
 * key or click is being handled, so a test first queues the script of the coming window with
 * tela::aoAbrir and the answers with operador.responde, and then presses the key that opens them.
 * Nested windows are scripted inside the script of their parent. Most amounts expected here can be
 * worked out from the typed figures, with sale prices mostly 60% above cost.
 */
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"
#include "products/forms/RegistroDeTelas.h"
#include "products/forms/cadastro/FormRegEstoqueCST.h"
#include "products/forms/consultas/FormEstEstatist.h"
#include "products/forms/precos/FormPrecificacaoItem.h"
#include "products/precos/Promocoes.h"
#include "purchasing/forms/FormCompraHistoricoCusto.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/FormCompraRecebimentoChecaPedido.h"
#include "purchasing/forms/FormCompraRecebtoPagar.h"
#include "purchasing/forms/RegistroDeTelas.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento_AlteraTributos.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoEditarItens.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoPedido.h"
#include "purchasing/recebimento/Entrada.h"
#include "purchasing/recebimento/Leitura.h"
#include "purchasing/support/TesteDeCompras.h"
#include "sales/forms/RegistroDeTelas.h"
#include "stock/CodbarGradeCor.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeEstoque.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/EtiquetasDeTamanho.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

using Campos = std::vector<std::pair<QString, QString>>;

// Fixture shared by the tests below. The base class supplies the database, the scripted operator
// and builders such as nota, item and finaliza; this one adds the typing of a receipt by keyboard.
class TelasDeRecebimento : public TesteDeCompras {
protected:
    TelasDeRecebimento()
    {
        RegistraTelasDeEstoque();
        RegistraTelasDeProdutos();
        RegistraTelasDeCompras();
    }

    // Fills the fields in the order given. Campos is a list of pairs and not a map, because order
    // matters and a field may occur twice: {"edtLucro", "40"} followed by {"edtLucro", "10"} types
    // both, one after the other.
    static void preenche(const Campos& campos)
    {
        for (const auto& [nome, texto] : campos) {
            // A combo box is set by looking its text up among its entries. Other controls get the
            // text plus a line break, so that Enter leaves the field and whatever recalculation
            // hangs on leaving it takes place.
            if (auto* combo = dynamic_cast<QComboBox*>(&tela::controle(nome)))
                ComboBoxLocate(combo, texto);
            else
                tela::preenche(nome, texto + "\n");
        }
    }

    // Triggers a menu action without going through the menu. The name has to be the object name of
    // a QAction below the current window, since findChild gives null for an unknown one and the
    // result is used directly.
    static void menu(const QString& nome) { tela::atual().findChild<QAction*>(nome)->trigger(); }

    // Queues a Yes to the question containing this text, then presses the key that raises it. The
    // answer has to come first, because the question is asked while the key is still being
    // handled.
    void confirma(const QString& pergunta, Qt::Key tecla = Qt::Key_F7)
    {
        operador.responde(pergunta, true);
        tela::tecla(tecla);
    }

    /// Scripts the dialogs of one F5: those lines, and then Esc.
    void aoIncluir(const std::vector<Campos>& itens)
    {
        // One script per line, queued in typing order, since the screen opens a new item dialog
        // after each line that is confirmed. The fields are copied into the script because it runs
        // later, when F5 is pressed.
        for (const Campos& campos : itens) {
            tela::aoAbrir<TFormCompraRecebtoEditarItens>([this, campos](auto&) {
                preenche(campos);
                confirma("Dados OK?");
            });
        }
        // After the last line the screen offers one more empty dialog; Esc ends the series. With
        // an empty list this is the whole script, which is how a test shows that F5 does open the
        // dialog.
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) { tela::tecla(Qt::Key_Escape); });
    }

    // Types the header. The caller's fields go first, so that the supplier, or the order that
    // brings him, is known before the rest. Both dates are today's, and CRT 3 makes the lines ask
    // for a CST; the CSOSN test changes it to 1 afterwards.
    static void cabecalho(const Campos& inicio, const QString& modelo = "55")
    {
        preenche(inicio);
        const QString hoje = Hoje().toString("ddMMyyyy");
        preenche({{"edtTipoNota", modelo},
                  {"edtNumero", "123"},
                  {"edtSerie", "1"},
                  {"edtEmissao", hoje},
                  {"edtDtEntrada", hoje},
                  {"edtCRT", "3"}});
    }

    /// Ten boxes of coffee and twenty olive oils of the open order, with freight.
    void digitaNota(const QString& modelo = "55")
    {
        // Typing the order number is what fills in the supplier: no test that calls this types
        // supplier 7, yet the bills and the release question name him.
        cabecalho({{"edtPedido", "500"}, {"boxFormaPagto", "Prazo"}}, modelo);
        if (modelo == "55") {
            // Only model 55 gets an access key here. On focus the field already holds the first 25
            // of its 44 digits: state, year and month, CNPJ, model and series, in the layout of
            // the NF-e key. The whole key is then typed over them.
            Foca(&tela::controle("edtChaveNfe"));
            EXPECT_EQ(tela::texto("edtChaveNfe"), chaveDe(123).left(25));
            preenche({{"edtChaveNfe", chaveDe(123)}});
        }
        // The amounts agree with each other: coffee is 10 x 60 = 600 and its tax base 612 counts
        // 12 of freight; oil is 20 x 15 - 30 = 270 and its base 276 counts 6. "10*1" means ten of
        // product 1, and factor 12 turns them into 120 units.
        aoIncluir({{{"edtCodigo", "10*1"},
                    {"edtUnitario", "60"},
                    {"edtFator", "12"},
                    {"edtCFOPItem", "6102"},
                    {"edtCST", "000"},
                    {"edtBaseCalc", "612"},
                    {"edtICMS", "12"},
                    {"edtVIPI", "30"},
                    {"edtAliqIPI", "5"}},
                   {{"edtCodigo", "2"},
                    {"edtQuant", "20"},
                    {"edtUnitario", "15"},
                    {"edtDesc", "30"},
                    {"edtSubtotal", "270"},
                    {"edtBaseCalc", "276"}}});
        tela::tecla(Qt::Key_F5);
        // The base 888 is 612 + 276, and 106.56 is 12% of it. edtFreteN is freight charged in the
        // invoice and enters its total; edtFreteC is billed apart, so it enters the cost of the
        // goods but not the total.
        preenche({{"edtBaseIcms", "888"},
                  {"edtValorIcms", "106,56"},
                  {"edtFreteN", "18"},
                  {"edtDesconto", "30"},
                  {"edtFreteC", "45"}});
        // Sharing the 18 of freight follows the gross values 600 and 300, which gives 12 and 6.
        // The total is then 600 + 270 + 18 + 30 of IPI = 918; the 45 of separate freight is left
        // out.
        operador.responde("rateará o frete", true);
        tela::clica("btnRateiaFrete");
        EXPECT_EQ(tela::texto("edtTotalNota"), "918,00");
    }

    // Scripts the comparison with the order that opens during finishing. Only the oil is listed,
    // 20 received of 30 ordered; the coffee agrees with the order and is left out. The two answers
    // queued last are for the finishing question and for going on in spite of the difference.
    void aoConferirPedido()
    {
        tela::aoAbrir<TFormCompraRecebimentoChecaPedido>([this](auto&) {
            EXPECT_THAT(tela::linhas("grid"),
                        ElementsAre("2|AZEITE DE OLIVA BOM SABOR 250ML|Quantidade (Ped.30 / Rec.20). "));
            tela::tecla(Qt::CTRL | Qt::Key_P);
            EXPECT_THAT(impressos.texto(), Contem("Pedido nº 000500 de "));
            tela::tecla(Qt::Key_Escape);
        });
        operador.responde("Confirma finalização", true);
        operador.responde("Deseja continuar?", true);
    }

    // The lines of the fiscal book as raw column values, so amounts come with a decimal point and
    // the CFOP without formatting.
    QStringList livro() { return linhas("SELECT codfisco, basecalc, tributado, ipi FROM fc_regei"); }
};

// Follows one invoice to its end: typing, comparison with the order, bills, prices, then what was
// written to stock, cost, book and payables. It ends with the cost history, which opens the
// finished purchase, and with a second delivery that completes the order.
TEST_F(TelasDeRecebimento, AnInvoiceIsFinishedIntoStockCostBookPayablesAndPrices)
{
    // The 4 configured as COMPRAPORT is the portador expected below in both bills. The rows 70 and
    // 71 inserted next are the account and the cost centre that the bills window must find.
    GravaConfig({{"COMPRAPORT", "4"}, {"Compra_PrecificLancto", "TRUE"}});
    banco.executaRoteiro("INSERT INTO gr_placon (codigo, conta, nome) VALUES (70, '9.01.02.03', 'REVENDA');"
                         "INSERT INTO gr_cntcusto (codigo) VALUES (71)");
    TFormCompraRecebimento form;
    tela::mostra(form);
    digitaNota();
    EXPECT_THAT(tela::linhas("gridItens"),
                ElementsAre(Contem("|10,0000|60,0000|0,0000|0,00|600,00|12,00|"),
                            Contem("|20,0000|15,0000|10,0000|0,00|270,00|6,00|")));
    form.resize(1024, 730);
    EXPECT_EQ(form.size(), QSize(1024, 730));
    Foca(&tela::controle("gridItens"));
    tela::fotografa(form, "TFormCompraRecebimento-digitada");
    aoConferirPedido();
    operador.responde("Lançar faturas", true);
    // Bills are typed against the total of 918: 918.01 is refused, 500 is accepted, and the window
    // then proposes the 418 still missing. Including the second bill with F5 completes the total,
    // which leads straight to the question about booking them.
    tela::aoAbrir<TFormCompraRecebtoPagar>([&](auto&) {
        preenche({{"edtParcela", "1"}, {"edtVencto", "10012030"}, {"edtValor", "918,01"}});
        tela::clica("btnIncluir");
        EXPECT_TRUE(operador.viu("ultrapassa o valor total"));
        preenche({{"edtValor", "500"}});
        tela::clica("btnIncluir");
        EXPECT_EQ(tela::texto("edtValor"), "R$ 418,00");
        // Typing "revenda" instead of a number opens a search, so its script must be queued before
        // the account field is filled. Enter takes the entry found. Account and cost centre are
        // typed with the second bill, yet both bills end up with them.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        preenche({{"edtGrConta", "revenda"}, {"edtCentroCusto", "71"}, {"edtVencto", "10022030"}});
        confirma("Confirma lançamento dos registros", Qt::Key_F5);
    });
    // The pricing window opens from the same F7 that finishes the purchase, after the bills. The
    // question about lowering prices is answered Yes because the coffee, suggested at 8.96, sells
    // for more than that today.
    tela::aoAbrir<TFormCompraPrecificacao>([&](auto&) {
        operador.responde("Deseja baixar também estes preços?", true);
        tela::clica("btnAplicSugestao");
        tela::clica("btnPrint");
        EXPECT_THAT(impressos.texto(), Contem("23,28"));
        tela::tecla(Qt::Key_F7);
    });
    // This one key runs the whole chain; the scripts above were queued in the order in which their
    // windows appear.
    tela::tecla(Qt::Key_F7);

    // A finished receipt leaves the screen empty for the next one. The order stays at "P" because
    // 10 of the 30 oils are still to come.
    EXPECT_THAT(tela::linhas("gridItens"), IsEmpty());
    EXPECT_EQ(tela::texto("edtPedido"), "");
    EXPECT_EQ(posicaoDoPedido(), "P");
    // Stock is entered by the unit with the invoice's own charges: (600 + 12 freight + 30 IPI) /
    // 120 = 5.35, and (270 + 6) / 20 = 13.80.
    EXPECT_THAT(entradas(), ElementsAre("1|120|5.35", "2|20|13.8"));
    // The cost adds the separate freight of 45, shared 30 and 15: 5.35 + 30/120 = 5.60 and 13.80 +
    // 15/20 = 14.55. A margin of 60% gives 8.96 and 23.28.
    EXPECT_THAT(linhas("SELECT custo, venda FROM estoque WHERE codigo <= 2 ORDER BY codigo"),
                ElementsAre("5.6|8.96", "14.55|23.28"));
    // The CFOP typed as 6102, the supplier's sale to another state, is booked as the buyer's entry
    // 2102.
    EXPECT_THAT(livro(), ElementsAre("2102|888|106.56|30"));
    EXPECT_THAT(linhas("SELECT docto, parcela, valorab, portador, resp FROM pagar WHERE processo = 501 ORDER BY 2"),
                ElementsAre("55-000123|1|500|4|7", "55-000123|2|418|4|7"));
    EXPECT_THAT(linhas("SELECT DISTINCT grconta, grcentrocusto FROM pagar WHERE processo = 501"), ElementsAre("70|71"));

    // Checks the cost history and, from inside it, the finished purchase. This script runs only
    // when AbreTela is called further down.
    tela::aoAbrir<TFormCompraHistoricoCusto>([&](auto&) {
        preenche({{"edtCodigo", "17899900000087"}});
        EXPECT_THAT(tela::texto("edtNome"), Contem("GUARANA"));
        preenche({{"edtCodigo", "1"}});
        operador.responde("Dados OK?", true);
        tela::clica("btnPesquisar");
        // The cost of one coffee taken apart: 5.00 of price, 0.25 of IPI (30/120), 0.10 of freight
        // in the invoice (12/120) and 0.25 of separate freight (30/120) make 5.60, and 120 of them
        // cost 672.
        EXPECT_THAT(tela::linhas("dbGrid"),
                    ElementsAre(Contem("|120,00|5,00|5,60|0,25|0,00|0,00|0,10|0,25|0,00|672,00")));
        tela::clica("btnPrint");
        tela::aoAbrir<TFormCompraRecebimento>([](auto&) {
            EXPECT_EQ(tela::texto("lblPosicao"), "Posição: Finalizada");
            EXPECT_FALSE(tela::controle("edtNumero").isEnabled());
            // On a finished purchase these keys must do nothing: no answer and no dialog is queued
            // for them. Its bills can still be looked at with the button.
            for (const Qt::Key tecla : {Qt::Key_F3, Qt::Key_F4, Qt::Key_F5, Qt::Key_F6, Qt::Key_F7})
                tela::tecla(tecla);
            tela::aoAbrir<TFormPadrao>([](auto&) { tela::tecla(Qt::Key_Escape); });
            tela::clica("btnContasPagar");
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_Escape);
        // The first Esc clears the result of the search, the second leaves the window.
        EXPECT_THAT(tela::linhas("dbGrid"), IsEmpty());
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaHistoricoCustos{});

    // The 10 oils still missing arrive with another invoice number. With 20 + 10 = 30 received,
    // the order goes from "P" to "F".
    Recebimento resto = nota({item(2, 10, 15)}, 124);
    resto.pedido = pedidoAberto;
    finaliza(resto);
    EXPECT_EQ(posicaoDoPedido(), "F");
}

// A sale made on the evening of 30 November reached the stock ledger on 2 December. Statistics,
// ranking and cost history must go by the column ocorrido, when it happened, and not by data, when
// it was posted: 3 sold in November and 0 in December.
TEST_F(TelasDeRecebimento, TheStatisticsTheirRankingAndTheCostsCountALateSaleInTheMonthItWasMade)
{
    RegistraTelasDeVendas();
    // Besides the late sale, one finished purchase is created in each of the two months, 611 on 5
    // November and 612 on 5 December, so that there is a cost to open the history on from either
    // row.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codfil, resp, data) VALUES (7, 1, 1, '2025-11-30 21:00');
        INSERT INTO razaloja (codigo, codfil, movto, processo, quant, data, ocorrido)
        VALUES (1, 1, 'VE', '7', -3, '2025-12-02 08:00', '2025-11-30 21:00');
        INSERT INTO compra (codigo, refcia, fornec, emissao, dtentrada, posicao, codfil)
        SELECT 600 + mes, '55-000000' || mes, 7, make_date(2025, mes, 5), make_date(2025, mes, 5), 'F', 1
        FROM generate_series(11, 12) mes;
        INSERT INTO icompra (codigo, codprod, quant, unitario) VALUES (611, 1, 10, 5), (612, 1, 10, 5))");
    TFormEstEstatist estatistica(1);
    tela::mostra(estatistica);
    tela::digita("2025\n\n");
    // Goes to the row of a month from wherever the cursor is: twelve steps up reach the first row
    // for certain, then mes - 1 steps down. Month 11 takes ten.
    const auto vaiPara = [](int mes) {
        for (int linha = 1; linha <= 12; ++linha)
            tela::tecla(Qt::Key_Up);
        for (int linha = 1; linha < mes; ++linha)
            tela::tecla(Qt::Key_Down);
    };
    vaiPara(11);
    tela::digita("\n");
    EXPECT_THAT(impressos.texto().simplified(),
                testing::AllOf(Contem("01/11/2025 a 30/11/2025"), Contem("1 - MARIA"), Contem("3,000")));
    // What Enter opens depends on the column. Where the cursor stood it printed the ranking; three
    // columns to the left it opens the cost history of that month.
    for (int coluna = 0; coluna < 3; ++coluna)
        tela::tecla(Qt::Key_Left);
    for (const auto& [mes, vendida] : {std::pair(11, "3,000"), {12, "0,000"}}) {
        vaiPara(mes);
        // The init-capture copies the value into the script, since capturing a structured binding
        // by its bare name is not accepted by every compiler.
        tela::aoAbrir<TFormCompraHistoricoCusto>([vendida = vendida](auto&) {
            EXPECT_EQ(tela::texto("pnlQuantVenda"), vendida);
            tela::tecla(Qt::Key_Escape);
        });
        tela::digita("\n");
    }
}

// Applying the suggestions (F8) must respect a price typed by the buyer, skip a product without a
// margin, and replace a price that was itself only a suggestion. Costs are 6, 12 and 20; product 1
// loses its margin.
TEST_F(TelasDeRecebimento, SuggestionsLeaveAloneChosenPricesAndProductsWithoutAMargin)
{
    const int compra = finaliza(nota({item(1, 10, 6), item(2, 10, 12), item(3, 10, 20)}));
    banco.ExecutaSQL("UPDATE estoque SET lucro = 0 WHERE codigo = 1");
    TFormCompraPrecificacao form(compra);
    tela::mostra(form);
    // Reduces each row to product, suggested price and chosen price. The rows come in the order 2,
    // 1, 3, not in that of the invoice.
    const auto precos = [] {
        QStringList lidos;
        for (const QString& linha : tela::linhas("grid"))
            lidos << linha.section('|', 0, 0) + '|' + linha.section('|', 6, 7);
        return lidos;
    };
    // Counts through all messages so far, so a result of 1 also shows that the notice was not
    // given twice by that F8.
    const auto semMargem = [&] { return operador.mensagens.join('\n').count("1 produto(s) sem margem"); };
    tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        tela::digita("25"); // Where it opens, and in place of what it shows.
        confirma("Dados OK?");
    });
    tela::controle<GradeBase>("grid").vaiPara(0);
    tela::tecla(Qt::Key_F6);
    tela::tecla(Qt::Key_F8);
    // Oil keeps the typed 25 although 12 x 1.6 = 19.20 is suggested. Coffee has no margin: its
    // suggestion is its bare cost of 6 and no price is chosen. Product 3 takes 20 x 1.6 = 32.
    EXPECT_THAT(precos(), ElementsAre("2|19,20|25,00", "1|6,00|0,00", "3|32,00|32,00"));
    EXPECT_EQ(semMargem(), 1);

    // The margin changes while the window is open, as if edited in the registration screen that F4
    // opens. Back from it the suggestion becomes 20 x 1.5 = 30, and F8 replaces the 32 because
    // nobody had typed it.
    banco.ExecutaSQL("UPDATE estoque SET lucro = 50 WHERE codigo = 3");
    RegistraTela<TelaCadastroProduto>([](const auto& tela) { return tela.codigo; });
    tela::controle<GradeBase>("grid").vaiPara(2);
    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(precos(), ElementsAre("2|19,20|25,00", "1|6,00|0,00", "3|30,00|30,00"));
    tela::tecla(Qt::Key_F7);
    // Coffee keeps its price of 10: a product for which no price was chosen is left untouched when
    // saving.
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo <= 3 ORDER BY codigo"), ElementsAre("10", "25", "30"));
}

// Saving must notice that price or cost changed in the database after the buyer chose. It then
// warns, drops the choice and stays open; a second F7 closes it and leaves the newer price. If the
// change is to the very price chosen, there is nothing to warn about.
TEST_F(TelasDeRecebimento, APriceChosenBeforeLunchDoesNotUndoTheOneThatCameMeanwhile)
{
    const struct {
        const char *mudanca, *aviso, *venda;
    } casos[] = {
        {"venda = 15.6", "O preço de CAFE TORRADO SERRA AZUL 250G mudou de 10,00 para 15,60.", "15.6"},
        {"custo = 12", "O custo de CAFE TORRADO SERRA AZUL 250G mudou de 8,00 para 12,00.", "10"},
        {"venda = 10.4", "", "10.4"},
    };
    // Either window may be the one that stood open.
    int numero = 0;
    // Runs each case twice: the change comes either while the item dialog is open or after it has
    // closed with the choice already in the list. The outcome has to be the same.
    for (const bool comF6Aberto : {false, true}) {
        for (const auto& [mudanca, aviso, venda] : casos) {
            SCOPED_TRACE(mudanca);
            // Puts cost and price back to 8 and 10, since the round before may have left others.
            // The purchase gets a new invoice number each time as well.
            banco.ExecutaSQL("UPDATE estoque SET custo = 8, venda = 10 WHERE codigo = 1");
            TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 8)}, ++numero)));
            tela::mostra(form);
            // Opens the item dialog, checks the price it proposes and runs the given script. The
            // script refers to local variables, so the dialog has to open within this call, as it
            // does on F6.
            const auto precifica = [&](const QString& esperada, const std::function<void()>& roteiro) {
                tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
                    EXPECT_EQ(tela::texto("edtVenda"), esperada);
                    roteiro();
                });
                tela::tecla(Qt::Key_F6);
            };
            const auto muda = [&] {
                banco.ExecutaSQL(Sql("UPDATE estoque SET") + Sql(mudanca) + Sql("WHERE codigo = 1"));
            };
            precifica("10,00", [&] {
                if (comF6Aberto)
                    muda();
                tela::digita("10,40");
                confirma("Dados OK?");
            });
            if (!comF6Aberto)
                muda();
            tela::tecla(Qt::Key_F7);
            // An empty notice marks the case where saving goes through at once: the window has
            // closed. Otherwise it must still be there after F7.
            EXPECT_EQ(form.isVisible(), *aviso != 0);
            if (*aviso) {
                EXPECT_THAT(operador.mensagens.last(), Contem(aviso));
                // The old choice is no proposal either.
                precifica(QString(venda) == "10" ? "10,00" : "15,60", [] { tela::tecla(Qt::Key_Escape); });
                tela::tecla(Qt::Key_F7);
                EXPECT_FALSE(form.isVisible());
            }
            EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo = 1"), ElementsAre(venda));
        }
    }
}

// Typing the first margin of a product raises its price if the margin asks for more, but does not
// lower it, and a price that was typed stands. The cost is 16 and the present price 19.90.
TEST_F(TelasDeRecebimento, AFirstMarginGivesAPurchasedProductItsHigherPriceUnlessOneWasTyped)
{
    banco.ExecutaSQL("UPDATE estoque SET venda = 19.9, lucro = 0 WHERE codigo = 1");
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 16)})));
    tela::mostra(form);
    const auto precifica = [](const Campos& campos, const QString& venda) {
        tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
            preenche(campos);
            EXPECT_EQ(tela::texto("edtVenda"), venda);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F6);
    };
    // 16 x 1.4 = 22.40 is more than 19.90, so the price follows the margin.
    precifica({{"edtLucro", "40"}}, "22,40");
    // The price went up to 22.40 with the first margin; with 10% it would be 17.60, below today's
    // price, so it returns to 19.90 and not lower.
    precifica({{"edtLucro", "40"}, {"edtLucro", "10"}}, "19,90");
    precifica({{"edtVenda", "19,90"}, {"edtLucro", "40"}}, "19,90");
    banco.ExecutaSQL("UPDATE estoque SET lucro = 30 WHERE codigo = 1");
    // This product already had a margin of 30, so 40 is no first margin and the price stays at
    // 19.90.
    precifica({{"edtLucro", "40"}}, "19,90");
}

// Unit costs of less than a cent must not be rounded to two decimals, or 0.0749 and 0.0840 would
// read 0.07 and 0.08. Both grid and printout show four.
TEST_F(TelasDeRecebimento, TheCostOfAScrewIsListedInItsFractionsOfACent)
{
    banco.ExecutaSQL("UPDATE estoque SET custo = 0.0749 WHERE codigo = 1");
    TFormCompraPrecificacao form(finaliza(nota({item(1, 1000, 0.084_rs)})));
    tela::mostra(form);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|0,0749|0,0840|")));
    tela::tecla(Qt::CTRL | Qt::Key_P);
    EXPECT_THAT(impressos.texto(), Contem("0,0749 0,0840"));
}

// The message on leaving depends on whether a price changed by whatever route: in the price
// tables, in product registration or by the suggestions. Looking without changing counts as no
// change.
TEST_F(TelasDeRecebimento, WhoeverLeavesThePricesOfAPurchaseHearsWhetherAnyWasChanged)
{
    const int compra = finaliza(nota({item(1, 10, 6)}));
    RegistraTela<TelaCadastroProduto>([&](const auto& tela) {
        banco.ExecutaSQL("UPDATE estoque SET venda = venda + 1 WHERE codigo = $1", {tela.codigo});
        return tela.codigo;
    });
    liga({"AtTabPreco"});
    bool mudaNaTabela = false;
    // The price table screen is replaced by a handler that writes only when mudaNaTabela is on. It
    // is captured by reference, so each case below switches it before pressing the key.
    RegistraTela<TelaPrecosPorTabela>([&](const auto& tela) {
        if (mudaNaTabela)
            GravaPrecoNaTabela(banco, tela.produto, {}, {.tabela = 4, .proprio = 9});
    });
    const QString exito = "Processo de finalização concluído com êxito.";
    const QString nenhum =
        "Nenhum preço foi alterado. Para alterá-los depois, use Retaguarda, Produtos, Precificação Avulsa.";
    const QKeyCombination tabelas = Qt::CTRL | Qt::Key_T;
    const struct {
        QKeyCombination antes;
        QString aviso;
        bool mudaNaTabela = false;
    } casos[] = {
        {Qt::Key_Home, nenhum}, {tabelas, nenhum}, {tabelas, exito, true}, {Qt::Key_F4, exito}, {Qt::Key_F8, exito}};
    for (const auto& [antes, aviso, muda] : casos) {
        mudaNaTabela = muda;
        TFormCompraPrecificacao form(compra);
        tela::mostra(form);
        // The suggestion is 6 x 1.6 = 9.60, below the 11 that the F4 case has left, so this case
        // is asked about lowering the price.
        if (antes == QKeyCombination(Qt::Key_F8))
            operador.responde("Deseja baixar também", true);
        tela::tecla(antes);
        tela::tecla(Qt::Key_F7);
        EXPECT_FALSE(form.isVisible());
        // Takes the messages and leaves the list empty, so each round sees its own alone.
        EXPECT_THAT(std::exchange(operador.mensagens, {}), ElementsAre(aviso));
    }
    // Whoever closed the window is recorded in the purchase, which marks it as gone through.
    EXPECT_THAT(linhas({"SELECT precificuser > 0 FROM compra WHERE codigo = $1", {compra}}), ElementsAre("t"));
}

// One suggestion lies above the present price and the other below it. The higher one is taken
// directly; the lower one depends on the answer.
TEST_F(TelasDeRecebimento, SuggestionsBelowTodaysPricesAreTakenOnlyIfTheBuyerSaysSo)
{
    banco.executaRoteiro(
        "UPDATE estoque SET venda = 44.9 WHERE codigo = 1; UPDATE estoque SET venda = 30 WHERE codigo = 2");
    // 24.94 x 1.6 = 39.904, shown as 39.90, is below 44.90. 20 x 1.6 = 32 is above 30. The
    // question therefore speaks of one product.
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 24.94_rs), item(2, 10, 20)})));
    tela::mostra(form);
    const auto sugeridos = [] {
        return tela::linhas("grid").value(0).section('|', 7, 7) + ' '
            + tela::linhas("grid").value(1).section('|', 7, 7);
    };
    operador.responde("em 1 produto(s), como:\n   1.CAFE TORRADO SERRA AZUL 250G, de 44,90 por 39,90", true);
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(sugeridos(), "32,00 39,90");
    {
        // A buyer who only presses Enter takes the default answer. He replaces the scripted
        // operator for this block; at its end the former one is back.
        SoTeclaEnter comprador;
        const UsaOperador aoTeclado(comprador);
        tela::tecla(Qt::Key_F8);
        EXPECT_EQ(comprador.perguntas.size(), 1);
    }
    // Declining also withdraws the 39.90 accepted by the F8 before, so the product is saved with
    // its old 44.90, while the 32 stays.
    EXPECT_EQ(sugeridos(), "32,00 0,00");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo <= 2 ORDER BY codigo"), ElementsAre("44.9", "32"));
}

// A supplier whose record lacks what saving requires is reported as soon as he is typed, and again
// at F5, which then opens no item dialog. Without that, the lines would be typed for a purchase
// that cannot be saved.
TEST_F(TelasDeRecebimento, LinesAreTypedOnlyOnceTheSuppliersRecordLetsThemBeSaved)
{
    banco.ExecutaSQL("UPDATE cliente SET endereco = '', inscestrg = '' WHERE codigo = 7");
    TFormCompraRecebimento form;
    tela::mostra(form);
    const QString faltas =
        "Favor atualizar o cadastro do Emitente e verificar o(s) seguinte(s) campo(s):\n - Endereço\n"
        " - Inscrição Estadual (se não tiver, ISENTO)\nCorrija em Retaguarda, Vendas, Clientes, F4.";
    preenche({{"edtFornec", "7"}});
    EXPECT_THAT(operador.mensagens, ElementsAre(faltas)) << "before the rest of the header";
    EXPECT_EQ(tela::texto("edtFornec"), "7");
    // Entering the same supplier once more does not repeat the message, so the count stays at 1.
    preenche({{"edtFornec", "7"}});
    EXPECT_EQ(operador.mensagens.size(), 1) << "he was told of him";
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(operador.mensagens, ElementsAre(faltas, faltas));
    // With the record completed in the meantime, the same F5 opens the dialog, without the
    // supplier being typed again.
    banco.ExecutaSQL("UPDATE cliente SET endereco = 'RUA A', inscestrg = 'ISENTO' WHERE codigo = 7");
    aoIncluir({});
    tela::tecla(Qt::Key_F5);
}

// When tax credits are deducted, the dialog shows a cost below or other than the 6.00 of the list.
// What has to agree is the suggested price: column 6 of the row and edtSugerido.
TEST_F(TelasDeRecebimento, TheListAndTheDialogSuggestOnePriceWhenCreditsAreDeducted)
{
    liga({"CompraDeduzCreditoPrecific"});
    SessaoAtual().filial.enquadFisco = 3;
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 6)})));
    tela::mostra(form);
    const QStringList linha = tela::linhas("grid").value(0).split('|');
    EXPECT_EQ(linha[4], "6,00");
    tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        EXPECT_NE(tela::texto("edtCusto"), "6,00");
        EXPECT_EQ(tela::texto("edtSugerido"), linha[6]);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
}

// Extending a price to similar products changes goods that were not bought, so the default answer
// must be No. The buyer here only presses Enter, with products 1 and 2 marked as similar.
TEST_F(TelasDeRecebimento, EnterAloneGivesAPurchasedProductsPriceToNoSimilarOne)
{
    banco.executaRoteiro("UPDATE estoque SET \"similar\" = 1 WHERE codigo IN (1, 2)");
    const QStringList antes = linhas("SELECT venda FROM estoque WHERE codigo = 2");
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 6)})));
    tela::mostra(form);
    SoTeclaEnter enter;
    tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        tela::preenche("edtVenda", "25\n");
        tela::tecla(Qt::Key_F7);
    });
    {
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_Return);
        // The question names the price it would give: first the suggestion, 6 x 1.6 = 9.60, and
        // after F6 the 25.00 that was typed.
        EXPECT_THAT(enter.perguntas.value(0), Contem("custar R$ 9,60."));
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(enter.perguntas.last(), Contem("custar R$ 25,00."));
        tela::tecla(Qt::Key_Return);
        EXPECT_THAT(enter.perguntas.last(), Contem("custar R$ 25,00."));
        // F8 must neither replace the typed 25 nor reach the similar product; the checks after
        // saving show both.
        tela::tecla(Qt::Key_F8);
        tela::tecla(Qt::Key_F7);
    }
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo = 1"), ElementsAre("25"));
    EXPECT_EQ(linhas("SELECT venda FROM estoque WHERE codigo = 2"), antes);
}

// Enter on a row with similar products offers its price to them. Three rows show the cases:
// product 2 has none, product 3 has one but no price yet, and product 1 can give 9.60 to product
// 4.
TEST_F(TelasDeRecebimento, EnterGivesSimilarProductsThePriceThatItNamed)
{
    banco.executaRoteiro(
        "UPDATE estoque SET \"similar\" = 1 WHERE codigo IN (1, 4);"
        "UPDATE estoque SET \"similar\" = 2 WHERE codigo IN (3, 5); UPDATE estoque SET lucro = 0 WHERE codigo = 3");
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 6), item(2, 10, 12), item(3, 10, 20)})));
    tela::mostra(form);
    auto& grid = tela::controle<GradeBase>("grid");
    ASSERT_THAT(tela::linhas("grid"), ElementsAre(Contem("2|"), Contem("1|"), Contem("3|")));
    // No answer is queued for this key, and the messages checked next contain nothing from it.
    tela::tecla(Qt::Key_Return); // It has no similar product.
    grid.vaiPara(2);
    tela::tecla(Qt::Key_Return);
    // Without a margin there is no suggested price to hand on, so the buyer is sent to F6 first.
    EXPECT_THAT(operador.mensagens, ElementsAre("Defina antes o preço deste produto com F6."));
    grid.vaiPara(1);
    operador.responde("custar R$ 9,60.", true);
    tela::tecla(Qt::Key_Return);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Not(Contem("|Sim")), Contem("|9,60|Sim"), Not(Contem("|Sim"))));
    // Declining to lower prices at F8 does not undo the 9.60 that was accepted for product 1 and
    // its similar one, although it is below the former price of 10.
    operador.responde("Deseja baixar também", false);
    tela::tecla(Qt::Key_F8);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo IN (1, 4)"), ElementsAre("9.6", "9.6"));
}

// A purchased carcass (6) is priced together with the cuts whose yield record says that they take
// its cost. Cut 8 has flagatucusto '0' and stays out of the list.
TEST_F(TelasDeRecebimento, TheCutsThatTookACarcasssCostArePricedWithIt)
{
    liga({"EstRendimentoBovino"});
    banco.ExecutaSQL("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, flagatucusto) "
                     "VALUES (6, 7, 70, '1'), (6, 8, 30, '0')");
    banco.ExecutaSQL("UPDATE estoque SET lucro = 50 WHERE codigo = 7");
    TFormCompraPrecificacao form(finaliza(nota({item(6, 10, 30)})));
    tela::mostra(form);
    QStringList entradas;
    for (const QString& linha : tela::linhas("grid"))
        entradas << linha.section('|', 0, 0) + '|' + linha.section('|', 2, 2);
    // Quantities are those of the yield: 70% of the 10 bought gives 7 of cut 7. The order of the
    // rows is not what matters here.
    EXPECT_THAT(entradas, testing::UnorderedElementsAre("6|10", "7|7"));
    tela::tecla(Qt::Key_F8);
    tela::tecla(Qt::Key_F7);
    // The cut takes the carcass's cost of 30 per unit, and its own margin of 50% makes 45.
    EXPECT_THAT(linhas("SELECT custo, venda FROM estoque WHERE codigo = 7"), ElementsAre("30|45"));
}

// The cut follows the carcass's cost, separate freight included, but goods received as a gift must
// not pull either cost down.
TEST_F(TelasDeRecebimento, EnterAloneGivesCutsTheirCarcasssCostWithItsFreightButNotAGifts)
{
    GravaConfig({{"EstRendimentoBovino", "TRUE"}, {"COMPRAPORT", "4"}});
    banco.executaRoteiro("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, flagatucusto) "
                         "VALUES (6, 7, 100, '1'); UPDATE estoque SET custo = 19, venda = 40 WHERE codigo IN (6, 7)");
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    // Archives a purchase of 50, reopens it, fills the given fields and finishes it. The query
    // needs no ORDER BY, as both products are expected to cost the same.
    const auto recebe = [&](int numero, Currency unitario, const Campos& campos) {
        const Recebimento compra = nota({item(6, 50, unitario)}, numero);
        TFormCompraRecebimento form(GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
        tela::mostra(form);
        preenche(campos);
        tela::tecla(Qt::Key_F7);
        return linhas("SELECT custo FROM estoque WHERE codigo IN (6, 7)");
    };
    // Only the first purchase leaves something to be paid, the freight of 75, so one script is
    // enough; the gift opens no bills window.
    tela::aoAbrir<TFormCompraRecebtoPagar>([](auto&) {
        preenche({{"edtResp", "7"}, {"edtParcela", "1"}, {"edtVencto", "10012030"}});
        tela::tecla(Qt::Key_F5);
    });
    // 19 + 75/50 = 20.50 for the carcass, and the same for its cut.
    EXPECT_THAT(recebe(1, 19, {{"edtFreteC", "75"}}), ElementsAre("20.5", "20.5"));
    // The gift is valued at 1 in the stock entry, as checked next, yet the cost stays at 20.50.
    EXPECT_THAT(recebe(2, 1, {{"boxFormaPagto", "Bonificado"}}), ElementsAre("20.5", "20.5"));
    EXPECT_THAT(entradas(), ElementsAre("6|50|19", "6|50|1"));
}

// With costs kept by store, a price given while store 1 was active must also serve a store that
// never had one: 30 x 1.6 = 48 is asked in store 2 as well.
TEST_F(TelasDeRecebimento, APriceGivenInOneStoreIsAskedInAStoreThatHadNone)
{
    liga({"CompraCustoPorFilial"});
    banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL');"
                         "UPDATE estoque SET venda = 0, custo = 0, lucro = 60 WHERE codigo = 1");
    TFormCompraPrecificacao form(finaliza(nota({item(1, 10, 30)})));
    tela::mostra(form);
    tela::tecla(Qt::Key_F8);
    tela::tecla(Qt::Key_F7);
    SessaoAtual().filial.codigo = 2;
    EXPECT_EQ(est_PesquisaProduto(banco, {.texto = "1"})->venda, 48);
}

// An invoice typed from an order of supplier 7 but billed by supplier 8 may be archived freely;
// finishing it requires a release. The release holds for that change alone and is recorded in the
// purchase.
TEST_F(TelasDeRecebimento, AnArchivedInvoiceOfAnotherSupplierKeepsItAndNeedsARelease)
{
    liga({"Compra_PrecificLancto"});
    QStringList digitadas;
    {
        TFormCompraRecebimento form;
        tela::mostra(form);
        // Model 01 is used because it has no access key, which would tie the invoice to one
        // supplier.
        digitaNota("01");
        preenche({{"edtFornec", "8"}});
        digitadas = tela::linhas("gridItens");
        confirma("Deseja arquivar", Qt::Key_F6);
    }
    // Archiving stores the typing and nothing else: no stock entry and no line in the book.
    EXPECT_THAT(entradas() + livro(), IsEmpty());

    // Opens the archived purchase from the list of open ones and checks that lines and supplier
    // came back as typed. The inner script copies roteiro, as it runs after its own parameter list
    // is set up inside another window.
    const auto reabre = [&](std::function<void()> roteiro) {
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("SERRA\n"); });
        tela::aoAbrir<TFormCompraRecebimento>([&, roteiro](auto&) {
            EXPECT_EQ(tela::linhas("gridItens"), digitadas);
            EXPECT_EQ(tela::texto("edtFornec"), "8");
            roteiro();
        });
        AbreTela(TelaComprasEmAberto{});
    };
    reabre([&] { confirma("Deseja arquivar", Qt::Key_F6); });
    reabre([&] {
        // The 0 leaves the release refused, so F7 stops before stock is touched. With 1 it is
        // granted, and that 1 is what supfornecped holds at the end.
        operador.liberara("Pedido de 7.DISTRIBUIDORA VALE VERDE LTDA|Alterar para 8.", 0);
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(entradas(), IsEmpty());
        operador.liberara("Alterar para 8.", 1);
        // The release is given but finishing is declined, so the window stays open with a release
        // that has not been used yet.
        operador.responde("Confirma finalização", false);
        tela::tecla(Qt::Key_F7);
        // The release was for that supplier, not for whoever is typed next.
        preenche({{"edtFornec", "7"}});
        preenche({{"edtFornec", "8"}});
        operador.liberara("Pedido de 7.", 1);
        aoConferirPedido();
        operador.responde("Lançar faturas", false);
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("use Retaguarda, Financeiro, Lançamento Avulso a Pagar."));
    });
    EXPECT_THAT(linhas("SELECT posicao, fornec, supfornecped FROM compra WHERE codigo = 501"), ElementsAre("F|8|1"));
    EXPECT_THAT(livro(), ElementsAre("2102|888|106.56|30"));
}

// The order window copies what has not yet arrived: 30 - 10 = 20 oils at 15, and the coffee as 120
// units at 5. The order number stays empty, so the receipt is not tied to it.
TEST_F(TelasDeRecebimento, WhatIsMissingOfAnOrderIsCopiedInStockUnitsWithoutBeingLinked)
{
    Recebimento parte = nota({item(2, 10, 15)});
    parte.pedido = pedidoAberto;
    finaliza(parte);
    TFormCompraRecebimento form;
    tela::mostra(form);
    preenche({{"edtPedido", "77"}});
    EXPECT_TRUE(operador.viu("Pedido nº 77 não encontrado."));
    tela::controle<QLineEdit>("edtPedido").clear();
    tela::aoAbrir<TFormCompraRecebtoPedido>([&](auto&) {
        confirma("Dados OK?");
        // Supplier 0 and a very wide range of dates let the search find the order whatever its
        // supplier and day.
        preenche({{"edtFornec", "0"}, {"edtDt1", "01012020"}, {"edtDt2", "01012099"}});
        tela::clica("btnPesquisar");
        confirma("Dados OK?");
    });
    menu("Consulta1");
    EXPECT_THAT(tela::linhas("gridItens"), ElementsAre(Contem("|20,0000|15,0000|"), Contem("|120,0000|5,0000|")));
    // 20 x 15 + 120 x 5 = 900.
    EXPECT_EQ(tela::texto("edtFornec") + "|" + tela::texto("edtPedido") + "|" + tela::texto("edtTotalNota"),
              "7||900,00");

    auto& grade = tela::controle<GradeBase>("gridItens");
    Foca(&grade);
    grade.setCurrentIndex(grade.model()->index(0, grade.colunaChamada("Fator")));
    // Enter on the factor column opens a small input window. -2 is refused with a message and 6 is
    // accepted, so both rounds are needed to see the refusal leave the field usable.
    for (const char* fator : {"-2\n", "6\n"}) {
        tela::aoAbrir<TFormPedeTexto>([=](auto&) { tela::digita(fator); });
        tela::tecla(Qt::Key_Return);
    }
    EXPECT_TRUE(operador.viu("Fator não informado ou inválido."));
    EXPECT_EQ(form.recebimento().itens[0].fator, 6);
    confirma("Confirma exclusão do item \"AZEITE", Qt::Key_F3);
    // With the oil's 300 gone, the coffee's 600 remains.
    EXPECT_EQ(tela::texto("edtValorItensLancto"), "600,00");

    // The total, which nobody typed, has the freight too when the rest is left for another day.
    cabecalho({}, "01");
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([this](auto&) {
        preenche({{"edtCFOPItem", "6403"}, {"edtCST", "060"}});
        confirma("Dados OK?");
    });
    tela::tecla(Qt::Key_F4);
    preenche({{"edtFreteN", "12"}});
    confirma("Deseja arquivar", Qt::Key_F6);
    TFormCompraRecebimento reaberto(linhas("SELECT max(codigo) FROM compra")[0].toInt());
    tela::mostra(reaberto);
    // 600 of goods plus the 12 of freight, worked out again after the purchase was loaded in
    // another window.
    EXPECT_EQ(tela::texto("edtTotalNota"), "612,00");
}

// A discount is typed as an amount but also shown as a percentage with four decimals. The amount
// must not be rebuilt from it: 0.3333% of 30,000 is 99.99 and would leave 29,900.01.
TEST_F(TelasDeRecebimento, ALargeLineKeepsItsDiscountToTheCentAndIsFoundByItsBarcode)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}});
    aoIncluir({{{"edtCodigo", "1"}, {"edtUnitario", "30000"}, {"edtDesc", "100"}, {"edtCFOPItem", "6403"}},
               {{"edtCodigo", "2"}, {"edtUnitario", "30000"}, {"edtDesc", "100"}, {"edtUnitario", "3000"}}});
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(tela::linhas("gridItens"), ElementsAre(Contem("|0,3333|0,00|29.900,00|"), Contem("|2.990,00|")));

    RegistraTela<TelaCodigoDeBarras>([](const auto&) { return QString("7899900000011"); });
    // F2 looks for the line by barcode and F9 opens the product of the current line. Receiving
    // code 1, although the cursor had last been on product 2, shows that the search moved it.
    int editado = 0;
    RegistraTela<TelaCadastroProduto>([&](const auto& tela) { return editado = tela.codigo; });
    tela::tecla(Qt::Key_F2);
    tela::tecla(Qt::Key_F9);
    EXPECT_EQ(editado, 1);
}

// A new line takes factor and price from what this supplier sold before: supplier 7 sells coffee
// by the box of 12, supplier 8 by the piece. The second half covers lines from an imported file,
// where the unit in the file decides.
TEST_F(TelasDeRecebimento, EachSuppliersLineComesWithTheFactorThatHeSellsThatProductBy)
{
    // Supplier 7 has both kinds in one invoice: 24 pieces at 5 and 2 boxes at 60. The box is what
    // his next line must propose.
    Recebimento caixas = nota({item(1, 24, 5), item(1, 2, 60)}, 1);
    caixas.itens[0].un = "UN";
    caixas.itens[1].un = "CX";
    caixas.itens[1].fator = 12;
    finaliza(caixas);
    Recebimento avulsas = nota({item(1, 24, 5)}, 2);
    avulsas.fornecedor = tPessoa(banco, 8);
    avulsas.modelo = "01";
    finaliza(avulsas);

    banco.ExecutaSQL("UPDATE subgrupo SET qntint = '1'");
    TFormCompraRecebimento form;
    tela::mostra(form);
    for (const auto& [fornecedor, fator, unitario] : {std::tuple{"7", "12,000", 60_rs}, {"8", "1,000", 5_rs}}) {
        cabecalho({{"edtFornec", fornecedor}});
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
            preenche({{"edtCodigo", "1"}});
            EXPECT_EQ(tela::texto("edtFator"), fator);
            // The price proposed has to match the factor: 60 goes with 12 and 5 with 1. A 5 beside
            // factor 12 would value a piece at 0.42.
            EXPECT_EQ(tela::controle<TEditNum>("edtUnitario").Valor(), unitario) << "of the box, not of a piece";
            preenche({{"edtQuant", "2,5"}, {"edtUnitario", "10"}});
            EXPECT_EQ(tela::texto("edtSubtotal"), "25,00") << "the factor may yet be typed";
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
    }

    // An imported line that lacks its product has its invoice's unit. A customer gives it back at the shop's price.
    // Found by its box's barcode, what is billed by the square metre is in no boxes.
    liga({"EstEmbalagemPorItem"});
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2' WHERE codigo = 8");
    // Read the cases in pairs: the unit CX gives 12 and UN gives 1 for the same product, whatever
    // the CFOP. For the box's barcode, CX again gives 12, but a line billed in M2, the product's
    // own unit, gives 1.
    for (const auto& [codigo, un, cfop, fator] : {std::tuple{"1", "CX", "5102", "12,000"},
                                                  {"1", "UN", "5102", "1,000"},
                                                  {"1", "CX", "5202", "12,000"},
                                                  {"17899900000087", "CX", "5102", "12,000"},
                                                  {"17899900000087", "M2", "5102", "1,000"}}) {
        ItemDeCompra semProduto = item(0, 1, 60);
        semProduto.un = un;
        semProduto.cfop = cfop;
        TFormCompraRecebtoEditarItens dialogo(nota({}), semProduto, false);
        tela::mostra(dialogo);
        preenche({{"edtCodigo", codigo}});
        EXPECT_EQ(tela::texto("edtFator"), fator);
        tela::tecla(Qt::Key_Escape);
    }
}

// What the buyer types stands, and what he did not type follows. The steps alternate between the
// two for subtotal, unit price, substitution tax and ICMS base, because each is derived from the
// others.
TEST_F(TelasDeRecebimento, ATypedSubtotalAndSubstitutionStandAndTheIcmsBaseFollowsTheLine)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}});
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
        preenche({{"edtCodigo", "1200*1"}, {"edtUnitario", "1"}, {"edtCST", "000"}});
        Foca(&tela::controle("edtBaseCalc"));
        EXPECT_EQ(tela::texto("edtBaseCalc"), "1.200,00");
        // 1,990 for 1,200 units gives a price of 1.6583. Changing the quantity afterwards makes
        // the subtotal follow that price: 1,000 x 1.6583 = 1,658.30.
        preenche({{"edtSubtotal", "1990"}, {"edtQuant", "1000"}});
        EXPECT_EQ(tela::texto("edtSubtotal") + "|" + tela::texto("edtBaseCalc"), "1.658,30|1.658,30");
        // Typed last, the subtotal wins: 1,200 x 1.6583 would be 1,989.96, but 1,990.00 stays. The
        // base adds the freight of 10 and becomes 2,000.
        preenche({{"edtQuant", "1200"}, {"edtSubtotal", "1990"}, {"edtFrete", "10"}, {"edtValorST", "7,77"}});
        EXPECT_EQ(tela::texto("edtSubtotal") + "|" + tela::texto("edtUnitario") + "|" + tela::texto("edtBaseCalc"),
                  "1.990,00|1,6583|2.000,00");
        EXPECT_EQ(tela::texto("edtValorST"), "7,77");
        // 1,500 differs from the calculated base, so it counts as typed, and the change of freight
        // leaves it alone.
        preenche({{"edtBaseCalc", "1500"}, {"edtFrete", "20"}});
        EXPECT_EQ(tela::texto("edtBaseCalc"), "1.500,00");
        // 2,010 is exactly 1,990 + 20, the calculated value, so the base goes back to following
        // the line. With the freight at 0 it ends at 1,990, as the last check expects.
        preenche({{"edtBaseCalc", "2010"}, {"edtFrete", "0"}, {"edtICMS", "12"}, {"edtCFOPItem", "6102"}});
        tela::fotografa(tela::atual(), "TFormCompraRecebtoEditarItens-digitado");
        confirma("Dados OK?");
    });
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::Key_F5);
    const ItemDeCompra linha = form.recebimento().itens.at(0);
    EXPECT_THAT((QList<Currency>{linha.subtotal(), linha.valorSt(), linha.baseIcms}), ElementsAre(1990, 7.77_rs, 1990));
    EXPECT_EQ(linha.cstVenda, "");
}

// Freight and discount shared over the lines must add up to the header again, or finishing would
// stop. The lines are 75 x 6 = 450 and 100 x 12.50 = 1,250.
TEST_F(TelasDeRecebimento, AnInvoiceWhoseDiscountIsSharedOverItsLinesIsFinishedAtOnce)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}});
    preenche({{"edtChaveNfe", chaveDe(123)}});
    const auto linha = [](const QString& produto, const QString& unitario) {
        return Campos{{"edtCodigo", produto}, {"edtUnitario", unitario}, {"edtCFOPItem", "6102"}, {"edtCST", "000"}};
    };
    for (const Campos& campos : {linha("75*1", "6"), linha("100*2", "12,5")}) {
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([this, campos](auto&) {
            preenche(campos);
            // Enter accepts the base that the dialog worked out, and 12 goes into the next field,
            // the rate.
            Foca(&tela::controle("edtBaseCalc"));
            tela::digita("\n12\n");
            confirma("Dados OK?");
        });
    }
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::Key_F5);
    preenche({{"edtFreteN", "85"}, {"edtDesconto", "70"}});
    operador.responde("rateará o frete", true);
    tela::clica("btnRateiaFrete");
    operador.responde("rateará o desconto", true);
    tela::clica("btnRateiaDesc");
    // 1,700 + 85 - 70 = 1,715, and 12% of it is 205.80. The shares do not come out in whole cents
    // (70 x 450 / 1,700 = 18.529...), which is what makes this case worth checking.
    preenche({{"edtBaseIcms", "1715"}, {"edtValorIcms", "205,80"}});
    operador.responde("Confirma finalização", true);
    operador.responde("Lançar faturas", false);
    tela::tecla(Qt::Key_F7);
    // The book carries the same 1,715 as the invoice total.
    EXPECT_THAT(linhas("SELECT vcontabil FROM fc_rege"), ElementsAre("1715"));
}

// An entry date in the future and an issue date in 1999 are both refused at F7, and the cursor
// must land on the field at fault. The header is typed again each round to put the other date
// right.
TEST_F(TelasDeRecebimento, ADateThatIsRefusedIsWhereTheBuyerGoesOn)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    const QString amanha = Hoje().addDays(1).toString("ddMMyyyy");
    for (const auto& [campo, data] : {std::pair{"edtDtEntrada", amanha}, {"edtEmissao", QString("31121999")}}) {
        cabecalho({{"edtFornec", "7"}});
        preenche({{campo, data}});
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(tela::foco(), campo);
    }
}

// The field offers the start of the key on focus. The buyer may type the remaining 19 digits, scan
// the whole key, or scan it with a space in the middle; the receipt must end up with the same 44
// digits.
TEST_F(TelasDeRecebimento, AnAccessKeyIsTypedOnFromItsStartOrScannedWhole)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    for (const QString modelo : {"55", "65"}) {
        cabecalho({{"edtFornec", "7"}}, modelo);
        const QString chave = chaveDe(123, "33444555000181", modelo);
        for (const QString& digitado : {chave.mid(25), chave, chave.left(22) + " " + chave.mid(22)}) {
            // Cleared both before and after the focus moves away, so that each round starts from
            // an empty field whatever leaving it put there.
            tela::controle<QLineEdit>("edtChaveNfe").clear();
            tela::controle("edtObs").setFocus();
            tela::controle<QLineEdit>("edtChaveNfe").clear();
            tela::controle("edtChaveNfe").setFocus(Qt::TabFocusReason);
            // The 25 digits on offer are a help in typing and no key yet: the receipt holds none
            // until it is complete.
            EXPECT_EQ(form.recebimento().chave, "");
            tela::digita(digitado + "\n");
            EXPECT_EQ(form.recebimento().chave, chave);
        }
    }
}

// Two people have the same purchase open. The second to save must not overwrite the first, and
// must not lose what he typed either: the window stays open with his text.
TEST_F(TelasDeRecebimento, AnotherPersonsChangeStaysAndWhatWasTypedIsNotLost)
{
    TFormCompraRecebimento form(compraArquivada);
    tela::mostra(form);
    preenche({{"edtObs", "CONFERIR"}});
    // Plays the other person by loading the purchase, adding a line and archiving it while the
    // form still holds the former state.
    Recebimento deOutro = CarregaRecebimento(banco, compraArquivada);
    deOutro.itens.push_back(item(1, 1, 5));
    GravaRecebimento(banco, deOutro, ModoDeSalvar::Arquivar);

    confirma("Deseja arquivar", Qt::Key_F6);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Este documento foi alterado por MARCOS CAIXA")));
    EXPECT_TRUE(form.isVisible());
    EXPECT_EQ(tela::texto("edtObs"), "CONFERIR");
    // The third line, product 1, was added by the other person and is still in the table.
    EXPECT_THAT(linhas("SELECT codprod FROM icompra ORDER BY seq"), ElementsAre("19", "20", "1"));
}

// Esc closes at once when nothing was changed and asks otherwise. Removing a line counts as a
// change as much as typing in a field.
TEST_F(TelasDeRecebimento, EscAsksBeforeLosingWhatWasTyped)
{
    TFormCompraRecebimento form(compraArquivada);
    // Answers the question with sai and checks that the window is still there exactly when the
    // answer was No.
    const auto desiste = [&](bool sai) {
        operador.responde("Deseja abandonar o lançamento?", sai);
        tela::tecla(Qt::Key_Escape);
        EXPECT_EQ(form.isVisible(), !sai);
    };
    tela::mostra(form);
    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());

    tela::mostra(form);
    preenche({{"edtObs", "CONFERIR"}});
    desiste(false);
    desiste(true);
    tela::mostra(form);
    confirma("Confirma exclusão", Qt::Key_F3);
    desiste(true);

    // The bills window asks even though nothing was typed, because bills left now can later be
    // entered only by hand elsewhere.
    TFormCompraRecebtoPagar faturas(compraArquivada);
    tela::mostra(faturas);
    operador.responde("só em Retaguarda, Financeiro, Lançamento Avulso a Pagar", false);
    tela::tecla(Qt::Key_Escape);
    EXPECT_TRUE(faturas.isVisible());
    operador.responde("só em Retaguarda, Financeiro, Lançamento Avulso a Pagar", true);
    tela::tecla(Qt::Key_Escape);
}

// Goods of 20 x 19 = 380. Paid at sight with freight billed apart, only the 150 of freight is
// owed, and the creditor is left blank. In the other two cases the window offers the 380 owed to
// supplier 7.
TEST_F(TelasDeRecebimento, OfGoodsPaidAtSightOnlyTheirSeparateFreightIsStillOwed)
{
    GravaConfig("COMPRAPORT", "4");
    const struct {
        QString pagto;
        Currency freteC;
        QString devido, aQuem;
    } casos[] = {{PagtoCompra::vista, 150, "150,00", ""},
                 {PagtoCompra::vista, 0, "380,00", "7"},
                 {PagtoCompra::prazo, 150, "380,00", "7"}};
    for (int numero = 0; const auto& caso : casos) {
        Recebimento compra = nota({item(1, 20, 19)}, ++numero);
        compra.pagto = caso.pagto;
        compra.freteC = caso.freteC;
        TFormCompraRecebtoPagar faturas(finaliza(compra));
        tela::mostra(faturas);
        tela::digita("\n");
        // Both texts are joined for a single check: the total to be reached and the value proposed
        // for the first bill, which carries the currency sign.
        EXPECT_EQ(tela::texto("edtValorFinal") + tela::texto("edtValor"), caso.devido + "R$ " + caso.devido);
        EXPECT_EQ(tela::texto("edtResp"), caso.aQuem) << "a carrier bills his freight himself";
        faturas.hide();
    }
}

// A due date earlier than the issue of the invoice is most likely a wrong year, so it is asked
// about. The day of issue itself is accepted without a question, even if it has passed when the
// bill is typed.
TEST_F(TelasDeRecebimento, ABillDueBeforeItsInvoiceWasIssuedIsAskedAbout)
{
    GravaConfig("COMPRAPORT", "4");
    const Recebimento compra = nota({item(1, 20, 19)});
    TFormCompraRecebtoPagar faturas(finaliza(compra));
    tela::mostra(faturas);
    // Types one bill of 100 and returns how many the grid has: 0 after the question was declined,
    // 1 when the bill was taken. As 100 is less than the total of 380, the window does not go on
    // to booking.
    const auto inclui = [](QDate vencto) {
        preenche({{"edtParcela", "1"}, {"edtVencto", FormataData(vencto)}, {"edtValor", "100"}});
        tela::tecla(Qt::Key_F5);
        return tela::linhas("grid").size();
    };
    const QDate anoErrado = compra.emissao.addYears(-1);
    operador.responde("O vencimento " + FormataData(anoErrado) + " já passou.", false);
    EXPECT_EQ(inclui(anoErrado), 0);
    EXPECT_EQ(tela::foco(), "edtVencto");
    EXPECT_EQ(inclui(compra.emissao), 1) << "typed late";
    faturas.hide();
}

// The text of the question depends on how the goods are paid and on the freight. On credit it
// warns that separate freight is not among the bills; at sight without separate freight it tells
// the buyer to answer No if the invoice is paid already.
TEST_F(TelasDeRecebimento, TheQuestionAboutAPurchasesBillsSaysWhatTheyLeaveOutAndWhatMayBePaid)
{
    const QString pergunta = "Lançar faturas de Contas a Pagar?",
                  paga = "Se a nota já está paga, com o frete, responda Não.\n\n" + pergunta;
    const struct {
        QString pagto;
        int freteC, freteDaNota;
        QString pergunta;
        bool importada = false;
    } casos[] = {{PagtoCompra::prazo, 150, 0,
                  "O frete de R$ 150,00 não entra nas faturas: lance-o em Retaguarda, Financeiro, Lançamento Avulso a "
                  "Pagar.\n\n"
                      + pergunta},
                 {PagtoCompra::prazo, 0, 0, pergunta},
                 {PagtoCompra::vista, 150, 0, pergunta},
                 {PagtoCompra::vista, 0, 35, paga},
                 {PagtoCompra::vista, 0, 35, paga, true}};
    for (int numero = 0; const auto& caso : casos) {
        Recebimento compra = nota({item(1, 20, 7)}, ++numero);
        compra.pagto = caso.pagto;
        compra.freteC = caso.freteC;
        // The freight goes both into the line and into the declared values, and the declared total
        // rises with it, so that the invoice still agrees with its lines: 20 x 7 + 35 = 175.
        compra.itens[0].frete = compra.declarado.frete = caso.freteDaNota;
        compra.declarado.total += caso.freteDaNota;
        if (caso.importada)
            compra.xml = {"nota.xml", "<nfeProc/>"};
        TFormCompraRecebimento form(GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
        tela::mostra(form);
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        // For the imported invoice Enter means No: no bills window is scripted, and the buyer is
        // told that the bills were not entered. In the other cases Enter opens the window.
        if (!caso.importada)
            tela::aoAbrir<TFormCompraRecebtoPagar>([](auto& faturas) { faturas.conclui(); });
        tela::tecla(Qt::Key_F7);
        // Question 0 is the one about finishing; the one about bills comes second.
        EXPECT_EQ(enter.perguntas.value(1), caso.pergunta);
        EXPECT_EQ(enter.viu("não foram lançadas"), caso.importada);
    }
}

// An archived purchase was worth 50 x 6 = 300. Typing 5 instead of 50 makes it 30, and the
// question then opens with the former total and does not take Enter for a Yes. Typing 60 makes it
// 360 and finishes.
TEST_F(TelasDeRecebimento, ASlipThatMakesAReopenedPurchaseCheaperIsNotFinishedByEnter)
{
    TFormCompraRecebimento form(GravaRecebimento(banco, nota({item(1, 50, 6)}), ModoDeSalvar::Arquivar));
    tela::mostra(form);
    // Base and tax are those of the final 60 x 6 = 360, with 12% of it being 43.20, so the second
    // round finds a header that agrees.
    preenche({{"edtBaseIcms", "360"}, {"edtValorIcms", "43,20"}});
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    for (const auto& [quant, diminuiu] : {std::pair{"5", true}, {"60", false}}) {
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([quant = quant](auto&) {
            preenche({{"edtQuant", quant}});
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F4);
        enter.perguntas.clear();
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(enter.perguntas.value(0).startsWith("O total era R$ 300,00 quando o lançamento foi aberto.\n\n"),
                  diminuiu);
    }
    // One entry alone, of 60: the round with 5 wrote nothing to stock.
    EXPECT_THAT(entradas(), ElementsAre("1|60|6"));
}

// A buyer who takes "Parcela" for the number of bills types 3 and gets a single bill, number 3,
// for the full 880. The question explains this, and its default is No.
TEST_F(TelasDeRecebimento, TheNumberOfBillsTakenForThatOfTheFirstDoesNotBookOneOfTheWholeValue)
{
    GravaConfig("COMPRAPORT", "4");
    TFormCompraRecebtoPagar faturas(finaliza(nota({item(1, 20, 44)})));
    tela::mostra(faturas);
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    preenche({{"edtParcela", "3"}, {"edtVencto", "10012030"}});
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(enter.perguntas,
                ElementsAre("Só há a parcela nº 3, com o valor todo.\nSe são 3 parcelas, responda Não, apague-a (F3) e "
                            "inclua cada uma.\nConfirma lançamento dos registros em Contas a Pagar?"));
    // Nothing was booked and the window is still there, so the bill can be removed and the three
    // typed one by one.
    EXPECT_TRUE(faturas.isVisible());
    EXPECT_THAT(linhas("SELECT 1 FROM pagar WHERE processo > 0"), IsEmpty());
}

// A bill entered by hand before the goods arrived would be owed twice. One with the same invoice
// number, due date and value makes the window ask again, with No as the default, whatever discount
// is given.
TEST_F(TelasDeRecebimento, ABillTypedByHandBeforeTheGoodsCameIsNotOwedAgainByEnterAlone)
{
    banco.ExecutaSQL("INSERT INTO pagar (codigo, docto, parcela, resp, posicao, vencto, valor, valorab, codfil) "
                     "VALUES (900, 'NF-000123', 1, 7, 'AB', '2030-01-10', 100, 100, 1)");
    GravaConfig("COMPRAPORT", "4");
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    const int compra = finaliza(nota({item(1, 20, 10)}));
    // Types two bills of 100 for a purchase of 200, the first on the given date and the second on
    // 10 March. The second F5 reaches the total and leads to booking. The questions are returned
    // joined, so their number and text can be compared at once.
    const auto lanca = [&](const QString& desconto, const QString& vencto) {
        enter.perguntas.clear();
        TFormCompraRecebtoPagar faturas(compra);
        tela::mostra(faturas);
        preenche({{"edtFator", "-" + desconto},
                  {"edtParcela", "1"},
                  {"edtVencto", vencto},
                  {"edtValor", "100"},
                  {"edtDescAcres", "-" + desconto}});
        tela::tecla(Qt::Key_F5);
        preenche({{"edtVencto", "10032030"}, {"edtDescAcres", "0"}});
        tela::tecla(Qt::Key_F5);
        // A second question means that a possible duplicate was found; Enter declines it and the
        // window stays. With one question the bills are booked and it closes.
        EXPECT_EQ(faturas.isVisible(), enter.perguntas.size() > 1);
        faturas.hide();
        return enter.perguntas.join(u'|');
    };
    const QString confirma = "Confirma lançamento dos registros em Contas a Pagar?";
    for (const QString desconto : {"0", "5"})
        EXPECT_EQ(lanca(desconto, "10012030"),
                  confirma + "|NF-000123/1, com este vencimento e valor, está em aberto. Lançar outra?");
    EXPECT_THAT(linhas("SELECT codigo FROM pagar"), ElementsAre("900"));
    // One day later than the bill typed by hand, so there is nothing to doubt, and both bills are
    // booked.
    EXPECT_EQ(lanca("0", "11012030"), confirma);
    EXPECT_THAT(linhas("SELECT docto, parcela FROM pagar WHERE processo > 0 ORDER BY 2"),
                ElementsAre("55-000123|1", "55-000123|2"));

    // Another delivery may well cost as much, and be due on the same day.
    banco.ExecutaSQL("UPDATE pagar SET processo = -1, docto = '55-000122' WHERE processo > 0");
    EXPECT_EQ(lanca("0", "11012030"), confirma);
}

// With lots and sizes switched on, an item given up with Esc must leave none of its lots behind,
// and a product that has neither must go through without being asked for them.
TEST_F(TelasDeRecebimento, ACancelledItemLeavesNoLotsAndAProductWithoutSizesNeedsNone)
{
    liga({"EST_LOTE", "Est_GradeCor"});
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}}, "99");
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>(
        [&](auto&) {
            tela::tecla(Qt::Key_F7);
            EXPECT_THAT(operador.mensagens.last(), Contem("Tecle Esc para seguir sem eles, ou F8 para atribuí-los."));
            tela::tecla(Qt::Key_Escape);
        },
        tela::Vezes::Todas);
    // Scripted for each opening, as the size window comes up more than once. F7 with nothing typed
    // only shows how to go on; Esc goes on without sizes.
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
        preenche({{"edtCodigo", "4*9"}, {"edtCFOPItem", "5102"}});
        EXPECT_TRUE(operador.viu("mesmo estado do estabelecimento (SP)"));
        // CFOP 5102 was refused for a supplier outside the state, so 6102 is used. The panel of
        // suggestions for the sale's CST belongs to tax substitution: visible with 010, hidden
        // with 000.
        for (const auto& [cst, comSubstituicao] : {std::pair{"010", true}, {"000", false}}) {
            preenche({{"edtCFOPItem", "6102"}, {"edtCST", cst}});
            EXPECT_EQ(tela::controle("pnlCstSugestao").isVisible(), comSubstituicao) << cst;
        }
        tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
            tela::digita("4\n");
            // Enter may already have closed the lot window or put another in front, so F7 is
            // pressed only if the current window is still the one for lots.
            if (tela::atual().objectName().contains("Lote"))
                tela::tecla(Qt::Key_F7);
        });
        confirma("Dados OK?");
        EXPECT_TRUE(operador.viu("não deve ser menor"));
        tela::tecla(Qt::Key_Escape);
    });
    Foca(&tela::controle("gridItens"));
    tela::espera([&] { return operador.viu("não deve ser menor"); });

    aoIncluir({{{"edtCodigo", "4*1"}, {"edtCFOPItem", "6403"}}});
    tela::tecla(Qt::Key_F5);
    preenche({{"edtValorItens", "25"}, {"edtTotalNota", "0"}});
    confirma("Confirma finalização");
    // The one entry is product 1 without a lot; nothing remains of product 9, cancelled before.
    EXPECT_THAT(entradas("codigo, quant, lote"), ElementsAre("1|4|0"));
}

// Lots and sizes typed in one session must survive archiving and be posted when another session
// finishes the purchase, even though a lot has expired in between and the sizes are corrected.
TEST_F(TelasDeRecebimento, LotsAndSizesTypedBeforeLunchArePostedAfterIt)
{
    liga({"EST_LOTE", "Est_GradeCor"});
    banco.executaRoteiro("UPDATE estoque SET lote = '1' WHERE codigo = 10;"
                         "INSERT INTO estqt (codprod, codfil, lote) VALUES (10, 1, 1), (10, 1, 2)");
    // Builds a script that types one quantity per row, going down after each. It copies the list,
    // since the window opens long after this call.
    const auto reparte = [](const QStringList& partes) {
        return [=](auto&) {
            for (const QString& parte : partes) {
                tela::digita(parte + "\n");
                tela::tecla(Qt::Key_Down);
            }
        };
    };
    {
        TFormCompraRecebimento form;
        tela::mostra(form);
        cabecalho({{"edtFornec", "7"}}, "99");
        tela::aoAbrir<TFormEstInformaGradeCor_Refcia>(reparte({"4", "6"}));
        tela::aoAbrir<TFormEstInformaLote>(reparte({"7", "3"}));
        aoIncluir({{{"edtCodigo", "10*10"},
                    {"edtUnitario", "20"},
                    {"edtCFOPItem", "6102"},
                    {"edtCST", "000"},
                    {"edtBaseCalc", "200"},
                    {"edtICMS", "12"}}});
        tela::tecla(Qt::Key_F5);
        confirma("Deseja arquivar", Qt::Key_F6);
    }
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    TFormCompraRecebimento form(compraArquivada + 1);
    tela::mostra(form);
    // Loading lots and sizes must not look like a change, or this Esc would raise a question that
    // has no answer queued.
    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());

    tela::mostra(form);
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
        tela::aoAbrir<TFormEstInformaGradeCor_Refcia>(reparte({"5", "5"}));
        // The lots are not typed again: the window brings back 7 and 3, and F7 accepts them once
        // the expired lot is confirmed.
        tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
            operador.responde("O lote L001 venceu em", true);
            tela::tecla(Qt::Key_F7);
        });
        confirma("Dados OK?");
    });
    tela::tecla(Qt::Key_F4);
    // Now the sizes did change, from 4 and 6 to 5 and 5, so Esc asks before leaving.
    operador.responde("Deseja abandonar o lançamento?", false);
    tela::tecla(Qt::Key_Escape);
    confirma("Confirma finalização");
    // Sizes 5 and 5 are matched with lots 7 and 3 in order: the first 5 come from lot 1, the next
    // 2 use up its 7, and the last 3 come from lot 2.
    EXPECT_THAT(entradas("codigo, quant, lote, grade, cor"), ElementsAre("10|5|1|3|1", "10|2|1|3|2", "10|3|2|3|2"));
}

// A registration number that is filled in but does not check is reported with the supplier's name,
// since the message otherwise would not say whose record to correct. No item dialog is scripted:
// F5 must not open it.
TEST_F(TelasDeRecebimento, ASupplierWithAWrongStateRegistrationIsNamed)
{
    banco.ExecutaSQL("UPDATE cliente SET inscestrg = '123' WHERE codigo = 7");
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}});
    tela::tecla(Qt::Key_F5);
    const QString errada = "Inscrição Estadual informada é inválida.\nFornecedor: " + tPessoa(banco, 7).nome
        + "\nCorrija em Retaguarda, Vendas, Clientes, F4.";
    EXPECT_THAT(operador.mensagens, ElementsAre(errada, errada)) << "when he is typed, and at F5";
}

// CRT 1 in the header makes the lines ask for a CSOSN. A code that is valid as a CST is then
// explained as such and points to the header, while 999, which is neither, gets the plain message.
TEST_F(TelasDeRecebimento, ACstTypedWhereTheHeaderAsksForACsosnIsNoUnknownCode)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}});
    preenche({{"edtCRT", "1"}});
    // The code list opens whenever a code is not accepted, so its script serves each opening and
    // just closes it.
    tela::aoAbrir<TFormRegEstoqueCST>([](auto&) { tela::tecla(Qt::Key_Escape); }, tela::Vezes::Todas);
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
        preenche({{"edtCodigo", "2"}, {"edtUnitario", "15"}});
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
        preenche({{"edtCST", "060"}, {"edtCST", "999"}});
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
    const QString invalido = "Código tributário informado é inválido.";
    EXPECT_THAT(
        operador.mensagens,
        ElementsAre("Favor informar o campo \"CSOSN\".",
                    invalido + "\n060 é um CST, e o CRT desta nota pede CSOSN. Feche o item com Esc e confira o CRT.",
                    invalido));
}

// Leaving the supplier empty opens the search, and F5 there registers somebody new. Coming from a
// receipt, the form must start with the type set to "Fornecedor".
TEST_F(TelasDeRecebimento, WhoeverIsRegisteredFromAReceiptIsASupplier)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    tela::aoAbrir<TFormConsulta>([](auto&) {
        tela::aoAbrir<TFormRegCliente>([](auto&) {
            EXPECT_EQ(tela::texto("boxTpCad"), "Fornecedor");
            tela::tecla(Qt::Key_F6);
        });
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_Escape);
    });
    preenche({{"edtFornec", ""}});
}

// Goods may already have been counted on the shelf before their invoice is finished. One answer
// serves both products of the purchase: Yes leaves the balance alone, No adds the goods to it.
TEST_F(TelasDeRecebimento, FinishingAsksOnceWhetherCountsSinceTheDayOfEntryHadTheGoods)
{
    for (const int produto : {1, 2})
        est_LancaEstoque(banco, {.codigo = produto, .movto = "BL", .quant = 20});
    for (const bool contados : {true, false}) {
        const int numero = contados ? 123 : 124;
        TFormCompraRecebimento form(
            GravaRecebimento(banco, nota({item(1, 20, 7), item(2, 20, 7)}, numero), ModoDeSalvar::Arquivar));
        tela::mostra(form);
        operador.responde("Confirma finalização", true);
        operador.responde("já estavam nessas contagens?", contados);
        tela::tecla(Qt::Key_F7);
        // The first purchase leaves 120 although 20 came in, as they were counted already. The
        // second adds its 20 and gives 140.
        EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod IN (1, 2)"),
                    contados ? ElementsAre("120", "120") : ElementsAre("140", "140"));
    }
}

// Five boxes typed with factor 1 would cost 56 a piece for something sold at 10. The finishing
// question says so, and Enter then means No until the factor is put right.
TEST_F(TelasDeRecebimento, EnterDoesNotFinishABoxAsAPieceThatCostsMoreThanItSellsFor)
{
    liga({"Compra_PrecificLancto"});
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    Recebimento compra = nota({item(1, 5, 56), item(2, 1, 9)});
    compra.itens[1].cfop = "5152";
    TFormCompraRecebimento form(GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    tela::mostra(form);
    EXPECT_THAT(tela::linhas("gridItens")[0], Contem("|1,000|5,0000|56,0000|")) << "the factor beside the quantity";
    tela::tecla(Qt::Key_F7);
    ASSERT_EQ(enter.perguntas.size(), 1);
    EXPECT_TRUE(enter.perguntas[0].startsWith("À vista: nada fica em Contas a Pagar.\n"));
    EXPECT_THAT(enter.perguntas[0],
                AllOf(Contem("1.CAFE TORRADO SERRA AZUL 250G: custo 56,00, venda 10,00. Confira o Fator."),
                      Contem("Confirma finalização do lançamento?\nNota nº ")));
    // The sentence about nothing staying in Contas a Pagar holds only when goods are paid at sight
    // and there is no separate freight; credit or a freight of 10 leaves something to pay.
    for (const auto& [pagto, frete, aVista] : {std::tuple{"P", "0", false}, {"V", "10", false}, {"V", "0", true}}) {
        preenche({{"boxFormaPagto", pagto}, {"edtFreteC", frete}});
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(enter.perguntas.last().contains("À vista"), aVista) << pagto << frete;
    }
    EXPECT_THAT(entradas(), IsEmpty());

    auto& grade = tela::controle<GradeBase>("gridItens");
    Foca(&grade);
    grade.setCurrentIndex(grade.model()->index(0, grade.colunaChamada("Fator")));
    tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("12\n"); });
    tela::tecla(Qt::Key_Return);
    tela::tecla(Qt::Key_F7);
    // Factor 12 makes 5 x 12 = 60 units at 56 / 12 = 4.67, below the sale price of 10, so the same
    // F7 and Enter now finish the purchase.
    EXPECT_THAT(entradas("codigo, quant"), ElementsAre("1|60", "2|1"));
    EXPECT_TRUE(enter.viu("1.CAFE TORRADO SERRA AZUL 250G: de 6,25 para 4,67, venda 10,00"));
    EXPECT_TRUE(enter.viu("Produtos, Precificação Avulsa"));
}

// FatoresDuvidosos compares the unit cost of each line with what the product cost before and names
// those far off in either direction. This test calls it directly, without a window.
TEST_F(TelasDeRecebimento, BoxesAndPiecesTakenForEachOtherAreNamedByTheirCost)
{
    const QString ovos = "4.OVOS BRANCOS DUZIA: custo ", barato = "Uma unidade custaria muito menos do que antes:\n   ",
                  caro = "Uma unidade custaria muito mais do que antes:\n   ", confira = ". Confira o Fator.";
    // The files of a week may be imported in any order.
    finaliza(nota({item(4, 10, 7.5_rs)}, 9));
    // None of the three is in doubt: 90 / 12 = 7.50 for the boxes, 7.50 for the dozens, and 0.01
    // for a gift, which is not taken for a wrong factor.
    Recebimento compra = nota({item(4, 10, 90), item(4, 5, 7.5_rs), item(4, 2.5_rs, 0.01_rs)});
    compra.emissao = Hoje().addDays(-3);
    compra.itens[0].fator = 12;
    EXPECT_EQ(FatoresDuvidosos(banco, compra), "") << "boxes, dozens and a gift";
    compra.itens[1].fator = 12;
    // Factor 12 on a line already billed by the dozen gives 7.50 / 12 = 0.625, shown as 0.63,
    // against 7.50 before.
    EXPECT_EQ(FatoresDuvidosos(banco, compra), barato + ovos + "0,63, antes 7,50" + confira);
    banco.ExecutaSQL("UPDATE estoque SET venda = 0 WHERE codigo = 4");
    EXPECT_EQ(FatoresDuvidosos(banco, compra), barato + ovos + "0,63, antes 7,50" + confira) << "not priced yet";
    compra.itens[1].fator = 1;
    banco.ExecutaSQL("UPDATE estoque SET custo = 2 WHERE codigo = 4");
    EXPECT_EQ(FatoresDuvidosos(banco, compra), caro + ovos + "7,50, antes 2,00" + confira);
    // Once no purchase counts as having given the cost, the registered cost alone is no measure:
    // neither 2 nor 90 against the 7.50 raises a doubt.
    banco.ExecutaSQL("UPDATE icompra SET deucusto = '0'");
    for (const int custo : {2, 90}) {
        banco.ExecutaSQL("UPDATE estoque SET venda = 12, custo = $1 WHERE codigo = 4", {custo});
        EXPECT_EQ(FatoresDuvidosos(banco, compra), "") << "typed years ago, or for a box: " << custo;
    }
}

// A barcode carries more than a product: that of a box brings its factor, and one built from
// product, size and colour brings the size. The location chosen on the first line is carried to
// the second, which does not state one.
TEST_F(TelasDeRecebimento, ABarcodeBringsItsPackageOrItsSizeAndALineItsLocation)
{
    liga({"EstEmbalagemPorItem", "EST_ESTOQUEDEPOSITO", "EST_QUANTLOC"});
    LigaEtiquetasDeTamanho();
    banco.ExecutaSQL("INSERT INTO estloc (codigo, codfil, nome) VALUES (3, 1, 'CAMARA')");
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}}, "99");
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::tecla(Qt::Key_Escape); });
    aoIncluir(
        {{{"edtCodigo", "2*17899900000087"}, {"edtUnitario", "24"}, {"edtCFOPItem", "6403"}, {"boxLocalDep", "03"}},
         {{"edtCodigo", "3*" + est_MontaCodBarGradeCor({10, 2, 1})}, {"edtUnitario", "20"}}});
    tela::tecla(Qt::Key_F5);
    // Two boxes at 24 and three pieces at 20 make 48 + 60 = 108.
    preenche({{"edtValorItens", "108"}, {"edtTotalNota", "108"}});
    confirma("Confirma finalização");
    // The two boxes enter as 2 x 12 = 24 units at 24 / 12 = 2 each; the other line enters with
    // size 2 from its label.
    EXPECT_THAT(entradas("codigo, quant, unitario, grade, tipo"), ElementsAre("8|24|2|0|D", "10|3|20|2|D"));
    EXPECT_THAT(linhas("SELECT localdep FROM icompra WHERE codigo = 501"), ElementsAre("3", "3"));
}

// The factor follows the way the product was identified. Box barcode and code 8 are the same
// product, but the first means 12 units and the second means 1. Merely passing through the field
// keeps what the scan brought.
TEST_F(TelasDeRecebimento, ACodeTypedAfterItsBoxWasScannedMeansUnits)
{
    liga({"EstEmbalagemPorItem"});
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}}, "99");
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) {
        preenche({{"edtCodigo", "17899900000087"}});
        Foca(&tela::controle("edtCodigo"));
        tela::digita("\n");
        EXPECT_EQ(tela::texto("edtFator"), "12,000") << "passing through the code changes nothing";
        preenche({{"edtCodigo", "8"}});
        EXPECT_EQ(tela::texto("edtFator"), "1,000");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
}

// A scanned package may be billed by the package or by the measure it holds. The factor is picked
// from the quantity and from how near the price comes to the known cost, so that a buyer who only
// presses Enter gets it right.
TEST_F(TelasDeRecebimento, ScannedPackagesComeInByWhatTheirPaperBillsEvenByEnterAlone)
{
    liga({"EstEmbalagemPorItem"});
    banco.ExecutaSQL("UPDATE estoque SET venda = 59.9 WHERE codigo = 8");
    TFormCompraRecebimento form;
    tela::mostra(form);
    cabecalho({{"edtFornec", "7"}}, "99");
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    struct Embalagem {
        QString un, medida;
        Currency fator;
    };
    const Embalagem piso{"CX", "M2", 2.32_rs}, meioQuilo{"PC", "KG", 0.5_rs};
    // For the floor, 39.90 equals the cost of a square metre, so factor 1; 92.57 / 2.32 = 39.90
    // means boxes. For the half kilo, 12 / 0.5 = 24 fits the cost and 25 fits it as it stands. 9.5
    // cannot be a number of packages, so factor 1 in spite of the price. With no cost to compare,
    // the package's own factor stays.
    const struct {
        Embalagem embalagem;
        Currency custo;
        const char *quant, *unitario, *linha;
    } casos[] = {{piso, 39.9_rs, "116", "39,9", "|1,000|116,0000|39,9000|"},
                 {piso, 39.9_rs, "102,08", "39,9", "|1,000|102,0800|39,9000|"},
                 {piso, 39.9_rs, "50", "92,57", "|2,320|50,0000|92,5700|"},
                 {meioQuilo, 24, "20", "12", "|0,500|20,0000|12,0000|"},
                 {meioQuilo, 24, "20", "25", "|1,000|20,0000|25,0000|"},
                 {meioQuilo, 24, "9,5", "12", "|1,000|9,5000|12,0000|"},
                 {meioQuilo, 0, "20", "12", "|0,500|20,0000|12,0000|"}};
    for (const auto& [embalagem, custo, quant, unitario, linha] : casos) {
        banco.ExecutaSQL("UPDATE estoque SET un = $1, custo = $2 WHERE codigo = 8", {embalagem.medida, custo});
        banco.ExecutaSQL("UPDATE estcod SET un = $1, fator = $2 WHERE ean = '17899900000087'",
                         {embalagem.un, embalagem.fator});
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
            preenche({{"edtCodigo", "17899900000087"}});
            EXPECT_EQ(tela::texto("edtUN"), embalagem.un);
            preenche({{"edtQuant", quant}, {"edtUnitario", unitario}, {"edtCFOPItem", "6403"}});
            tela::tecla(Qt::Key_F7);
        });
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F5);
        EXPECT_THAT(tela::linhas("gridItens").last(), Contem(linha)) << custo.texto().toStdString();
    }
    // The question gives the arithmetic that exposes the error: 116 x 2.32 = 269.12.
    EXPECT_TRUE(enter.perguntas.join('\n').contains("116 CX de 2,32 M2 são 269,12 M2."));
}

// An imported line must keep the file's amounts although they do not follow from price and rate.
// Taxes chosen for the product from this window must not be overwritten when the purchase is
// finished.
TEST_F(TelasDeRecebimento, AnImportKeepsItsAmountsThroughTheDialogAndTaxesChosenSurviveFinishing)
{
    RegistraTela<TelaImportaXmlCompra>([&](const auto&) {
        // 1,200 x 1.6583 is 1,989.96 and 12% of 1,990 is 238.80, while the file says 1,990 and
        // 238.79. These differences of cents would show if the dialog recalculated. The gift has
        // no value at all and is the same product.
        ItemDeCompra cafe = item(0, 1200, 1.6583_rs), brinde = item(1, 5, 0);
        cafe.baseIcms = 1990;
        cafe.daNota = {.vProd = 1990, .vDesc = 0, .vIcms = 238.79_rs, .vSt = 0};
        brinde.daNota = {.vProd = 0, .vDesc = 0, .vIcms = 0, .vSt = 0};
        return nota({cafe, brinde});
    });
    TFormCompraRecebimento form;
    tela::mostra(form);
    menu("ImportardoXMLNFe1");
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
        // Product 1 is all the line lacks. The fourteen line breaks walk through the fields
        // without typing, which must change none of them.
        tela::digita("1" + QString(14, u'\n'));
        EXPECT_EQ(tela::texto("edtSubtotal") + " " + tela::texto("edtVAliqICMS"), "1.990,00 238,79");
        confirma("Dados OK?");
    });
    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::Key_Down);
    tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) { confirma("Dados OK?"); });
    tela::tecla(Qt::Key_F4);

    banco.ExecutaSQL("UPDATE estoque SET icms_sai = '' WHERE codigo = 1");
    tela::aoAbrir<TFormCompraRecebimento_AlteraTributos>([&](auto&) {
        confirma("Dados OK?");
        EXPECT_TRUE(operador.viu("\"ICMS Saída\""));
        // The ICMS code was emptied beforehand, so the first confirmation is refused; these values
        // complete it and are what the product must show at the end.
        preenche({{"boxICMS_SAI", "Tributado"}, {"edtAliq", "3"}, {"edtPisCof", "1"}});
        tela::digita("2");
        confirma("Dados OK?");
    });
    menu("mAlteraTributos");
    confirma("Confirma finalização");
    // The cost is 1,990 / 1,200 = 1.66, so the five free units of the second line did not lower
    // it.
    EXPECT_THAT(linhas("SELECT icms_sai, aliquota, piscof, custo FROM estoque WHERE codigo = 1"),
                ElementsAre("T|3|1|1.66"));
    EXPECT_THAT(linhas("SELECT codre, vprod_nf FROM icompra WHERE codigo = 501 ORDER BY seq"),
                ElementsAre("1|1990", "2|0"));
}

// A purchase at position 'I' keeps that position even when it is archived from the screen, and its
// supplier cannot be edited. A cancelled one shows the reason recorded in motivos.
TEST_F(TelasDeRecebimento, ALockedPurchaseStaysLockedAndACancelledOneTellsWhy)
{
    banco.ExecutaSQL("UPDATE compra SET posicao = 'I', refcia = 'NT-000004711'");
    tela::aoAbrir<TFormCompraRecebimento>([&](auto&) {
        EXPECT_FALSE(tela::controle("edtFornec").isEnabled());
        confirma("Deseja arquivar", Qt::Key_F6);
    });
    AbreTela(TelaRecebimentoCompra{compraArquivada});
    // Archiving rewrote the document's prefix from NT to 99 and left its number and the position
    // as they were.
    EXPECT_THAT(linhas("SELECT posicao, refcia FROM compra"), ElementsAre("I|99-000004711"));

    banco.executaRoteiro("UPDATE compra SET posicao = 'C'; INSERT INTO motivos VALUES ('COMPRA', 500, 'DEVOLVIDA')");
    tela::aoAbrir<TFormCompraRecebimento>([](auto& form) {
        form.resize(1024, 730);
        EXPECT_EQ(form.size(), QSize(1024, 730));
        tela::fotografa(form, "TFormCompraRecebimento-cancelada");
        EXPECT_EQ(tela::texto("lblCA"), "Registro Cancelado:  DEVOLVIDA");
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaRecebimentoCompra{compraArquivada});
}

// Answering Yes to the similar products sets a mark in the row. Answering Yes again, now from the
// item dialog, must leave it set and not switch it off, and the new price of 11 goes with it.
TEST_F(TelasDeRecebimento, YesToTheSimilarProductsNeverClearsTheMarkAndPricesAreNotLostByEsc)
{
    banco.ExecutaSQL(R"(UPDATE estoque SET "similar" = 77 WHERE codigo IN (20, 21))");
    TFormCompraPrecificacao form(compraArquivada);
    tela::mostra(form);
    operador.responde("possui 1 produtos similares", true);
    tela::tecla(Qt::Key_Return);
    tela::aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        preenche({{"edtVenda", "11"}});
        operador.responde("Dados OK?", true);
        operador.responde("possui 1 produtos similares", true);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F6);
    EXPECT_THAT(tela::linhas("grid")[0], Contem("|11,00|Sim|"));
    // A price chosen but not saved makes Esc ask; No keeps the window open.
    operador.responde("ainda não foram gravados", false);
    tela::tecla(Qt::Key_Escape);
    EXPECT_TRUE(form.isVisible());
}

// MCOMHISTCUSTO bars the cost history alone, while MCOM bars the receipt and the list of open
// purchases. The refusal must come on opening, as an error and not as a window.
TEST_F(TelasDeRecebimento, RightsBarThePurchasingScreens)
{
    // Takes the right away both from the user of the session and from his stored record, so that
    // the outcome does not depend on which of the two is consulted.
    const auto proibe = [&](const QString& area) {
        SessaoAtual().usuario.direitos.proibe(area);
        GravaUsuario(banco, SessaoAtual().usuario);
    };
    proibe("MCOMHISTCUSTO");
    EXPECT_EQ(falhaDe([] { AbreTela(TelaHistoricoCustos{}); }), "Acesso indisponível.");
    proibe("MCOM");
    EXPECT_EQ(falhaDe([] { AbreTela(TelaRecebimentoCompra{}); }), "Acesso indisponível.");
    EXPECT_EQ(falhaDe([] { AbreTela(TelaComprasEmAberto{}); }), "Acesso indisponível.");
}

} // namespace

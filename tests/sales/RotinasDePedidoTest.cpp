/*
 * Covers what surrounds an order once its lines are typed: the terms it may be finalised with, its
 * closing, returns, the price table, the exchange file and the printed papers. `gravaPedido` saves
 * an order from its items, after a callback has adjusted it, and gives its code to the closing or
 * printing under test. Printed text gathers in `impressos`, so `registros` is cleared before a
 * reprint when a test counts a text or checks that an earlier one is gone.
 */
#include "core/ArquivoDeTexto.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "sales/Razao.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Finalizacao.h"
#include "sales/pedido/Impressos.h"
#include "sales/pedido/ItensDoPedido.h"
#include "sales/pedido/TabelaDePrecos.h"
#include "sales/support/TesteDePedidos.h"
#include "stock/LinhasDeProduto.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

using RotinasDePedido = TesteDePedidos;

TEST_F(RotinasDePedido, TheFinalisationRefusesTermsThatDoNotHoldTogether)
{
    const tve_Venda base{.plano = {.modalidade = Modalidade::aPrazo, .nParcelas = 3, .entrada = 30},
                         .entrada = 300,
                         .nParcelas = 3,
                         .total = 1000};
    // Passing untouched proves that each refusal below comes from its one change. The plan asks
    // for 30% of 1000, so an entry of 299.99 is a cent short, and one of 1000.01 a cent too much.
    ConfereFinalizacao(base);
    const std::pair<std::function<void(tve_Venda&)>, QString> casos[] = {
        {[](tve_Venda& p) { p.entrada = 299.99_rs; }, "é de R$ 300,00."},
        {[](tve_Venda& p) { p.entrada = 1000.01_rs; }, "maior que o total"},
        {[](tve_Venda& p) { p.nParcelas = 4; }, "exceder a 3."},
        {[](tve_Venda& p) { p.total = 0; }, "igual a zero"},
        {[](tve_Venda& p) { p.pagtoDn = false; }, "sem selecionar uma forma"},
        {[](tve_Venda& p) { p.pagtoBo = p.pagtoCc = true; }, "não podem estar juntos"},
    };
    for (const auto& [muda, mensagem] : casos) {
        tve_Venda pedido = base;
        muda(pedido);
        EXPECT_THAT(falhaDe([&] { ConfereFinalizacao(pedido); }), Contem(mensagem));
    }

    tve_Venda externo = vnd_CarregaVenda(
        banco, gravaPedido({ItemDe(2, 50, 20, {-50})}, [](tve_Venda& p) { p.posicao = PosicaoPedido::externo; }));
    // 50 off 50 x 20 is exactly what is permitted, since one cent less in the subtotal is refused.
    LiberaDescontoDosItens(externo);
    externo.subtotal -= 0.01_rs;
    EXPECT_THAT(falhaDe([&] { LiberaDescontoDosItens(externo); }), Contem("Desconto acima do permitido"));
}

TEST_F(RotinasDePedido, TheListOfWhatIsSoldBelowItsCostShowsBothAsTheyDiffer)
{
    QString lista;
    // Takes the place of the text editor and reads the list while the call that opened it is still
    // running.
    DefineEditorDeTexto([&](const QString& arquivo) { return !(lista = LeLinhas(arquivo).join(u'\n')).isEmpty(); });
    // With two decimals both cost and price would read 0.01, and the list would not show why the
    // line is in it.
    banco.ExecutaSQL("UPDATE estoque SET custo = 0.0149 WHERE codigo = 1");
    tve_Venda pedido = vnd_CarregaVenda(banco, gravaPedido({ItemDe(1, 1000, 0.01_rs)}));
    pedido.itens.front().chavePri = 0; // As typed just now.
    EXPECT_THROW(verificaCustoVendaExterno(banco, pedido), Abortado);
    EXPECT_THAT(lista, Contem("Custo: 0,0149 -  Venda: 0,01"));
}

TEST_F(RotinasDePedido, TheSegmentHasTheLastWordOverThePlanAndMinimumsOverBoth)
{
    GravaConfig("AtAtivarValorMinBOCC", "TRUE");
    banco.ExecutaSQL("UPDATE filiais SET valor_min_bo = 150");
    // Segment 0 leaves plan 1 to block both forms, and segment 2 lifts that block. Segment 3
    // blocks the `carteira` although plan 3 does not. The minimum for a boleto comes last: 300 in
    // 2 instalments gives exactly 150 and passes, in 3 it gives 100 and is refused even where
    // segment and plan agree.
    const struct {
        int segmento, plano, parcelas;
        QString carteira, boleto;
    } casos[] = {
        {0, 1, 1, " PLANO DE VENDA |", " PLANO DE VENDA |"},
        {2, 1, 0, "", ""},
        {3, 3, 2, " Bloqueio no SEGMENTO |", ""},
        {2, 3, 3, "", " Valor Min. PARCELA |"},
    };
    for (const auto& caso : casos) {
        tve_Venda pedido{.pessoa = {{.segto = caso.segmento}}, .codFil = 1, .total = 300};
        vnd_CarregaPlano(banco, pedido, caso.plano);
        // Set after the plan is loaded, so that the case's own number is what gets checked.
        pedido.nParcelas = caso.parcelas;
        const EspeciesOferecidas especies = EspeciesDoPedido(banco, pedido);
        EXPECT_EQ(std::tuple(especies.carteira.restricoes, especies.boleto.restricoes, especies.boleto.permitida),
                  std::tuple(caso.carteira, caso.boleto, caso.boleto.isEmpty()));
    }
}

TEST_F(RotinasDePedido, TheBalanceIsCheckedAgainUnderTheLock)
{
    GravaConfig("AtImpedirVndEstNeg", "TRUE");
    // A supervisor's code already on the line does not spare it from the check made on saving.
    const auto daUltimaHora = [](tve_Venda& pedido) { pedido.itens[0].codSup = 1; };
    EXPECT_THAT(falhaDe([&] { gravaPedido({ItemDe(18, 1, 24.5_rs)}, daUltimaHora); }), Contem("18 PRODUTO"));
    gravaPedido({ItemDe(16, 1, 15)});
}

TEST_F(RotinasDePedido, AProductComesOncePerLocationAndGoesBackToItsOwn)
{
    GravaConfig({{"MODATACADO", "TRUE"},
                 {"EST_ESTOQUEDEPOSITO", "TRUE"},
                 {"EST_QUANTLOC", "TRUE"},
                 {"AtPedirEstoqueDeBaixa", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO estloc (codigo, nome, codfil) VALUES (3, 'CAMARA', 1)");
    const b_CheckCadEstoque cafe = ProdutoDaLinha(LinhaDoProduto(banco, {1}).value());
    // The lines are included inside the callback, before the order is saved. The same product is
    // accepted from two locations, but a second line from one of them is refused. The answer about
    // the balance has to be queued before the deposit line that asks for it.
    const int venda = gravaPedido({}, [&](tve_Venda& pedido) {
        const auto inclui = [&](const QString& local) {
            IncluiItemNoPedido(banco, pedido, cafe, {.quant = 2, .unitario = 10, .tabelado = 10, .local = local});
        };
        inclui("00.INTERNO");
        operador.responde("Saldo em estoque insuficiente", true);
        inclui("03.CAMARA");
        EXPECT_EQ(
            falhaDe([&] { inclui("00.INTERNO"); }),
            "Item já lançado.\nPara mudar a quantidade, apague-o (F3) e lance-o de novo: ele volta ao preço de hoje, "
            "sem o desconto.");
    });
    FechamentoPedido fechamento(banco, venda);
    // 4 units at 10 less this one leave 30 to pay. The shop goes from 100 to 98, and the deposit
    // from 0 to -2 and back to -1, so the unit returns to the place it left.
    EXPECT_EQ(fechamento.devolve({.codProd = 1, .local = "03.CAMARA", .quant = 1}), 1);
    fechamento.ProcessaFechamento({.valores = {{"DN", 30}}});
    EXPECT_THAT(linhas("SELECT qtl, qtd FROM estqt WHERE codprod = 1"), ElementsAre("98|-1"));
}

TEST_F(RotinasDePedido, ThePriceTableHasAProductOnceAndPrintsItUnderSupplierAndMaker)
{
    // Lot 1 at -25 outweighs the rest of product 9, whose balance over all lots becomes -5. It is
    // listed once with that sum, not once per lot.
    banco.ExecutaSQL("UPDATE estqt SET qtl = -25 WHERE codprod = 9 AND lote = 1");
    const auto produtos = [&](FiltroDaTabela filtro) {
        filtro.comSaldo = true;
        QStringList achados;
        for (const Linha& linha : TabelaDePrecos(banco, filtro))
            achados << linha["codigo"].texto() + "|" + linha["saldo"].valor().texto(0);
        return achados;
    };
    using Por = FiltroDaTabela::Por;
    EXPECT_THAT(produtos({.por = Por::Codigo, .codigo = 10, .saldo = FiltroDaTabela::Saldo::Positivo}),
                ElementsAre("10|30"));
    EXPECT_THAT(produtos({.saldo = FiltroDaTabela::Saldo::Negativo}), ElementsAre("9|-5"));
    EXPECT_THAT(produtos({.por = Por::Fornecedor, .codigo = 8}), ElementsAre("12|100", "1|100", "3|100"));
    EXPECT_THAT(produtos({.alterados = true}), ElementsAre("2|100"));
    EXPECT_THAT(produtos({.por = Por::Descricao, .descricao = "%prata"}), ElementsAre("7|100"));

    RelatTabelaDePrecos(banco, {.por = Por::Grupo, .codigo = 2, .comSaldo = true}, GrupoDaTabela::Fornecedor,
                        "Tabela de Preços");
    // The query gives a product once, but the print repeats it under its supplier and under its
    // maker.
    EXPECT_EQ(impressos.texto().count("CERVEJA ARTESANAL"), 2);
    EXPECT_THAT(impressos.texto(), Contem("Fornecedor/Fabricante: NÃO INFORMADO"));
}

TEST_F(RotinasDePedido, TheExchangeFileHoldsOnlyTheOrdersStandingLines)
{
    // A semicolon separates the fields of the file, so one inside a name has to come out as a
    // comma.
    banco.ExecutaSQL("UPDATE estoque SET nome = 'QUEIJO; FATIADO' WHERE codigo = 6");
    const int venda = gravaPedido({ItemDe(6, 2.5_rs, 39.9_rs), ItemDe(1, 3, 12), ItemDe(2, 1, 20)});
    RetiraItensDaVenda(banco, {vnd_CarregaVenda(banco, venda).itens.last().chavePri}, 1);
    // A movement of another kind with the order's number as its document; neither it nor the line
    // just removed may reach the file.
    est_LancaEstoque(banco, {.codigo = 3, .movto = "CO", .docto = QString::number(venda), .quant = 1});
    EXPECT_EQ(GravaArquivoPedidoREQ(banco, pasta + "p.REQ", 1), 2);
    EXPECT_EQ(LeArquivo(pasta + "p.REQ"), "6;QUEIJO, FATIADO;2,5;39,9\r\n1;CAFE TORRADO SERRA AZUL 250G;3;12\r\n");
}

TEST_F(RotinasDePedido, ThePrintShowsNetPricesExternalLinesAndWhatWasPaid)
{
    QImage logo(280, 140, QImage::Format_RGB32);
    logo.fill(Qt::darkGreen);
    logo.save(pasta + "logo.png");
    // With this setting the paper shows net prices: the two lines of product 1 come to 36 + 60 =
    // 96 for 10 units, hence 9.60, and 12 instalments of 8.00.
    GravaConfig({{"AtLogoPedido", pasta + "logo.png"}, {"AtNoDescImpressao", "TRUE"}});
    banco.ExecutaSQL("UPDATE estoque SET nome = 'ÁGUA' WHERE codigo = 6");
    ImprimePedido(banco,
                  gravaPedido({ItemDe(1, 4, 10, {-4}), ItemDe(1, 6, 10), ItemDe(6, 1, 0)},
                              [](tve_Venda& p) { p.posicao = "X", p.nParcelas = 12; }),
                  true);
    // By character code the accented name would come after CAFE; the lines must be in alphabetical
    // order.
    EXPECT_LT(impressos.texto().indexOf("ÁGUA"), impressos.texto().indexOf("CAFE"));
    EXPECT_THAT(impressos.texto(), AllOf(Contem("9,60"), Contem("Total: 96,00"), Contem(" ..."), Contem("12) 8,00")));

    // A logo file that is not there must not keep the order from printing.
    GravaConfig({{"AtLogoPedido", "nenhum.png"}, {"AtNoDescImpressao", ""}});
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    // Half of the 100 is paid in cash, so the words and the single instalment speak of the other
    // 50.
    FechamentoPedido(banco, venda)
        .ProcessaFechamento({.valores = {{"DN", 50}, {"CC", 50}}, .carteira = {.parcelas = {{Hoje(), 50, 1}}}});
    banco.ExecutaSQL("UPDATE at_pedido SET posicao = 'V' WHERE codigo = $1", {venda});
    ImprimePedido(banco, venda, false, {.impressora = "Laser"});
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("Dinheiro - 50,00 | Carteira - 50,00 |"), Contem("de: CINQUENTA REAIS."),
                      Contem("1) 50,00"), Not(Contem("2) "))));
}

TEST_F(RotinasDePedido, ThePaperAndItsDeliveryReceiptNameTheApartmentAndAllOfALongAddress)
{
    banco.ExecutaSQL(
        "UPDATE cliente SET endereco = 'AVENIDA PROFESSORA MARIA DAS ACACIAS', numero = 120, "
        "complem = 'ED. SOLAR DAS PALMEIRAS AP 1204', bairro = 'JARDIM PAULISTA DO NORTE' WHERE codigo = 4");
    // Passing true prints the delivery receipt as well, so the address has to appear twice, whole
    // each time.
    ImprimePedido(banco, gravaPedido({ItemDe(1, 1, 1650)}), true);
    EXPECT_EQ(impressos.texto().count("ACACIAS Nº 120 ED. SOLAR DAS PALMEIRAS AP 1204 - JARDIM PAULISTA DO NORTE - "
                                      "SAO PAULO - SP - CEP: 01.012-010"),
              2);
}

TEST_F(RotinasDePedido, WhatIsMissingOfAnAddressLeavesNoPunctuationOnTheOrderNorTheConsignment)
{
    banco.executaRoteiro("INSERT INTO at_consig (codigo, data, resp) VALUES (1, current_date, 4);"
                         "UPDATE cliente SET numero = 0, complem = '', bairro = '', cep = '', municipio = NULL");
    const int venda = gravaPedido({ItemDe(1, 1, 1650)});
    // Tried with no address at all and with a street alone. The field must be followed directly by
    // the next one, with no stray comma or dash from the empty parts. A line break before "Fone"
    // is levelled out because the width of the paper may cause it.
    for (const QString endereco : {"", "RUA DO BOSQUE"}) {
        banco.ExecutaSQL("UPDATE cliente SET endereco = $1", {endereco});
        const QString campo = endereco.isEmpty() ? "Endereço" : "Endereço\n" + endereco;
        ImprimePedido(banco, venda, true);
        EXPECT_THAT(impressos.texto().replace("\nFone", " Fone"), Contem(campo + " Fone"));
        ImprimeConsignacao(banco, 1);
        EXPECT_THAT(impressos.texto(), Contem(campo + "\nCódigo"));
    }
}

TEST_F(RotinasDePedido, ABilledOrdersPaperHasTheDueDatesOfItsReceivablesAndNamesTheFreight)
{
    const int venda = gravaPedido({ItemDe(2, 5, 20)}, [](tve_Venda& p) {
        // While nothing is billed the due date is counted from the delivery: 7 days ago plus 30 is
        // 23 days from now.
        p.dtEntrega = Hoje().addDays(-7);
        p.frete = 50;
    });
    const auto impresso = [&] {
        ImprimePedido(banco, venda, true);
        return impressos.texto();
    };
    EXPECT_THAT(impresso(),
                AllOf(Contem(FormataData(Hoje().addDays(23))), Contem("Total: 100,00"),
                      Contem("Frete, não incluído:  50,00"), Contem("Total, sem o frete de 50,00")));
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    // Once receivables exist their own dates rule, here 30 days from today, and the computed date
    // must vanish from the paper.
    GravaReceberPedido(banco, pedido, GeraParcelasCarteira(pedido));
    impressos.registros.clear();
    EXPECT_THAT(impresso(),
                AllOf(Contem(FormataData(Hoje().addDays(30))), Not(Contem(FormataData(Hoje().addDays(23))))));
}

TEST_F(RotinasDePedido, TheDeliveryReceiptPutsInWordsTheInstalmentsThatItLists)
{
    // 107 less the entry of 20 leaves 87, or 3 x 29.00, so the words must say 87 and not the
    // order's total.
    const int venda = gravaPedido({ItemDe(1, 1, 107)}, [](tve_Venda& p) { p.entrada = 20, p.nParcelas = 3; });
    const auto impresso = [&] {
        ImprimePedido(banco, venda, true);
        return impressos.texto();
    };
    EXPECT_THAT(impresso(), AllOf(Contem("3) 29,00"), Contem("Parcelamento de: OITENTA E SETE REAIS.")));
    FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"DN", 87}}});
    impressos.registros.clear();
    EXPECT_THAT(impresso(), Not(Contem("Parcelamento de:")));

    const int devido = gravaPedido({ItemDe(1, 1, 107)});
    FechamentoPedido(banco, devido)
        .ProcessaFechamento({.valores = {{"CC", 107}}, .carteira = {.parcelas = {{Hoje(), 107, 1}}}});
    // Changed after the closing, whose instalment exists by then and must still be listed.
    banco.ExecutaSQL("UPDATE at_pedido SET tipo = 'B' WHERE codigo = $1", {devido});
    ImprimePedido(banco, devido, true);
    EXPECT_THAT(impressos.texto(), Contem("1) 107,00")) << "a bonus only since its closing is owed still";

    // A boleto is chosen, but with nothing to charge the paper must not tick it.
    const int bonus = gravaPedido({ItemDe(1, 1, 9.99_rs)}, [](tve_Venda& p) { p.tipo = "B", p.pagtoBo = true; });
    impressos.registros.clear();
    ImprimePedido(banco, bonus, true);
    EXPECT_EQ(impressos.texto().count("Bonificação: não será cobrado."), 2) << "the paper and the receipt";
    EXPECT_THAT(impressos.texto(), Not(Contem("(x)Boleto")));
    banco.ExecutaSQL("UPDATE at_pedido SET entrada = 5 WHERE codigo = $1", {bonus});
    ImprimePedido(banco, bonus, true);
    EXPECT_THAT(impressos.texto(), Contem("Bonificação: só a entrada é cobrada.")) << "as its plan may ask for one";

    // An order without a plan, whose 53 put in `carteira` still counts as an instalment.
    const int aVista = gravaPedido({ItemDe(1, 1, 53)}, [](tve_Venda& p) { p.plano = {}, p.pagtoBo = true; });
    FechamentoPedido(banco, aVista)
        .ProcessaFechamento({.valores = {{"CC", 53}}, .carteira = {.parcelas = {{Hoje(), 53, 1}}}});
    ImprimePedido(banco, aVista, true);
    EXPECT_THAT(impressos.texto(), Contem("1) 53,00")) << "what is due at the delivery is owed too";

    const int comCheque = gravaPedido({ItemDe(1, 1, 107)});
    ChequeDoPedido cheque;
    cheque.valor = 40;
    cheque.vencto = Hoje();
    // 40 + 67 covers the 107, and only the 67 may be listed and put in words.
    FechamentoPedido(banco, comCheque)
        .ProcessaFechamento({.valores = {{"CH", 40}, {"CC", 67}},
                             .carteira = {.parcelas = {{Hoje(), 67, 1}}},
                             .cheque = {.valor = 40, .cheques = {cheque}}});
    ImprimePedido(banco, comCheque, true);
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("Parcelamento de: SESSENTA E SETE REAIS."), Contem("1) 67,00"), Not(Contem(") 40,00"))))
        << "the cheque is no instalment";
}

TEST_F(RotinasDePedido, ThePaperSaysWhatWasPaidAndWhetherThatIsAll)
{
    // Cash counts as paid together with the entry, while what goes to `carteira` does not: 40 in
    // cash and 60 on credit read as 40 paid. "Nothing to receive" appears when 30 + 70 meets the
    // 100, but not when a freight of 5 is still due. With nothing paid the sentence is left out.
    const struct {
        Currency entrada, frete;
        ValoresPorEspecie pago; ///< Empty for an order that is still open.
        QString linha;
    } casos[] = {
        {0, 0, {}, ""},
        {30, 0, {}, "Já pago: R$ 30,00\n"},
        {30, 0, {{"DN", 70}}, "Já pago: R$ 100,00, nada a receber\n"},
        {0, 5, {{"DN", 100}}, "Já pago: R$ 100,00\n"},
        {0, 0, {{"DN", 40}, {"CC", 60}}, "Já pago: R$ 40,00\n"},
        {0, 0, {{"CC", 100}}, ""},
    };
    for (const auto& caso : casos) {
        const int venda =
            gravaPedido({ItemDe(1, 1, 100)}, [&](tve_Venda& p) { p.entrada = caso.entrada, p.frete = caso.frete; });
        ParcelasCarteira parcelas;
        // An amount put in `carteira` goes with an instalment of the same value; a form that the
        // case does not list reads as zero.
        if (const Currency emCarteira = caso.pago["CC"]; emCarteira > 0)
            parcelas << tParcelaCarteira{Hoje(), emCarteira, 1};
        if (!caso.pago.isEmpty())
            FechamentoPedido(banco, venda)
                .ProcessaFechamento({.valores = caso.pago, .carteira = {.parcelas = parcelas}});
        // The line is counted, and what an earlier round printed would raise the count above the
        // two copies.
        impressos.registros.clear();
        ImprimePedido(banco, venda, true);
        if (caso.linha.isEmpty())
            EXPECT_THAT(impressos.texto(), Not(Contem("Já pago")));
        else
            EXPECT_EQ(impressos.texto().count(caso.linha), 2) << caso.linha.toStdString();
    }
}

TEST_F(RotinasDePedido, AfterAReturnThePaperKeepsItsLinesAndNamesWhatTheTruckLeavesBehind)
{
    const int venda = gravaPedido({ItemDe(1, 40, 32.5_rs)});
    FechamentoPedido fechamento(banco, venda);
    // Returned before the closing, so 27 of the 40 remain to be paid: 27 x 32.50 = 877.50. The
    // line keeps its 40 and the return is named apart from it.
    fechamento.devolve({.codProd = 1, .quant = 13});
    fechamento.ProcessaFechamento({.valores = {{"DN", 877.5_rs}}});
    ImprimePedido(banco, venda, true);
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("40,000"), Contem("Devolvido: 13 UN CAFE TORRADO SERRA AZUL 250G"),
                      Contem("Já pago: R$ 877,50, nada a receber\n")));
}

TEST_F(RotinasDePedido, AConsignmentNoteListsItsOwnMovements)
{
    banco.ExecutaSQL("INSERT INTO at_consig (codigo, data, resp, valor) VALUES (1, current_date, 4, 129.75)");
    // This order is number 1 like the consignment, so its product must not turn up in the note.
    gravaPedido({ItemDe(2, 1, 20)});
    // 2.5 x 39.90 + 3 x 10 = 129.75, the value given to the consignment. Quantities are negative
    // because the goods go out.
    est_LancaEstoque(banco, {.codigo = 6, .movto = "CS", .docto = "1", .quant = -2.5_rs, .unitario = 39.9_rs});
    est_LancaEstoque(banco, {.codigo = 1, .movto = "CS", .docto = "1", .quant = -3, .unitario = 10});
    banco.executaRoteiro("UPDATE estoque SET nome = 'ÁGUA' WHERE codigo = 6;"
                         "UPDATE cliente SET numero = 120, complem = 'AP 1204' WHERE codigo = 4");
    ImprimeConsignacao(banco, 1);
    EXPECT_LT(impressos.texto().indexOf("ÁGUA"), impressos.texto().indexOf("CAFE"));
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("PEDIDO DE CONSIGNAÇÃO"), Contem(", 120 AP 1204 - "), Contem("Total:  129,75"),
                      Not(Contem("AZEITE")), Not(Contem("00:00"))));
}

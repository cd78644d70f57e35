/*
 * Saves orders in a test database, has GerarNfe turn them into invoices and compares the stored
 * fc_nfi rows, read as text with the columns joined by a bar. The tests cover where an item's tax
 * codes come from (the product's rule, an earlier invoice or the product's own data), how discount
 * and freight are shared out, and what returns, payments and manifests change. Within a test the
 * order of sales and updates matters, because an invoice left by one step can be the one that the
 * next step follows.
 */
#include "billing/NFeDoPedido.h"
#include "billing/support/TesteDeFaturamento.h"
#include "nfe/envio/Envio.h"
#include "nfe/envio/VendasDaNota.h"
#include "sales/Razao.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "sales/pedido/Fechamento.h"

using testing::AllOf;
using testing::ElementsAre;

class NFeDoPedido : public TesteDeFaturamento {
protected:
    /// Those columns of the items of the order's invoice.
    QStringList itens(int venda, const char* colunas, Currency reducao = 0)
    {
        // A refused order gives 0, and the operator's last message then explains it in the test
        // output. EXPECT_NE does not stop the helper, so the select still runs, with code 0.
        const int nota = GerarNfe(banco, venda, false, reducao);
        EXPECT_NE(nota, 0) << ultimaMensagem().toStdString();
        return linhas(Sql("SELECT") + colunas + Sql("FROM fc_nfi WHERE codigo = $1 ORDER BY id", {nota}));
    }

    // Leaves the given rule as the only one in estcfop, so a test can call this repeatedly without
    // earlier rules interfering. The CFOPs are fixed here: those with 5 are for sales inside the
    // state and those with 6 for sales outside it, 102 for ordinary sales and 403 for tax
    // substitution.
    void regra(int produto, Atribuicoes colunas)
    {
        banco.ExecutaSQL("DELETE FROM estcfop");
        colunas.insert(
            colunas.end(),
            {{"codigo", produto}, {"cfoptribe", 5102}, {"cfoptribi", 6102}, {"cfopste", 5403}, {"cfopsti", 6403}});
        banco.insere("estcfop", colunas);
    }

    // Branch 2 copies branch 1 but sits in Bahia (municipality 2927408), with enquadfisco 1 and a
    // rate of 2.56. Setting codfilnf makes it the issuer for customer 4.
    void abreFilialNaBahia()
    {
        banco.executaRoteiro(R"(
            INSERT INTO filiais (codigo, nome, fantasia, cnpj, inscest, endereco, numero, bairro, cidade, cep, fone, enquadfisco)
            SELECT 2, nome, fantasia, '11.222.333/0002-62', '12345663', endereco, numero, bairro, 2927408, cep, fone, 1
            FROM filiais WHERE codigo = 1;
            INSERT INTO fc_paramsimples VALUES (2, 2.56);
            UPDATE cliente SET codfilnf = 2 WHERE codigo = 4)");
    }
};

TEST_F(NFeDoPedido, TheProductsRuleDecidesItsTaxes)
{
    // 18% on a base reduced by 33.33%: a sale of 100 has a base of 66.67, and the tax on it rounds
    // to 12.
    banco.ExecutaSQL("INSERT INTO aliquota (codigo, valor, reducaobasecalculo) VALUES (90, 18, 33.33)");
    const struct {
        int produto;
        Currency preco;
        QString cst;
        int aliquota;
        QString esperado;
    } casos[] = {
        {20, 9.80_rs, "200", 1, "5102|200|98|17.64|0|0"}, {1, 10, "020", 90, "5102|020|66.67|12|33.33|0"},
        {1, 10, "000", 90, "5102|000|100|18|0|0"},        {3, 10, "070", 90, "5403|070|66.67|12|33.33|40"},
        {3, 10, "210", 1, "5403|210|100|18|0|40"},        {1, 10, "051", 90, "5102|051|66.67|12|33.33|40"},
    };
    // The margin of 40 is in every rule, to show which CSTs use it: it is stored for 070, 210 and
    // 051, and not for 200, 020 or 000. Likewise 000 ignores the reduction of rate 90, while 020,
    // 070 and 051 take it. The first case is 10 x 9.80 = 98, with 17.64 of tax.
    for (const auto& caso : casos) {
        regra(caso.produto, {{"cst", caso.cst}, {"aliqicms", caso.aliquota}, {"mvast", 40}});
        EXPECT_THAT(itens(gravaPedido({ItemDe(caso.produto, 10, caso.preco)}),
                          "cfop, cst, bicms, round(bicms * aicms / 100, 2), reducbc, mvast"),
                    ElementsAre(caso.esperado));
    }
}

TEST_F(NFeDoPedido, WithNoRuleTheLastSaleToThatStateIsFollowed)
{
    const char* colunas = "cfop, cst, bicms, aicms";
    banco.executaRoteiro("UPDATE estoque SET tipo = '04' WHERE codigo = 2;"
                         "UPDATE cliente SET inscestrg = '0623079040081' WHERE codigo = 7");
    // With nothing to follow, the product's own data decide: tipo '04' gives product 2 the CFOP
    // 5101 instead of 5102, and product 3 goes out as 060 with no base.
    EXPECT_THAT(itens(gravaPedido({ItemDe(1, 10, 10), ItemDe(2, 1, 20), ItemDe(3, 1, 30)}), colunas),
                ElementsAre("5102|000|100|18", "5101|000|20|18", "5405|060|0|0"));
    // Makes the stored sale unlike the default, so that following it can be told from working it
    // out anew. The bonus is then invoiced under a temporary rule, to be a later invoice that must
    // not be followed.
    banco.ExecutaSQL("UPDATE fc_nfi SET cst = '020', aicms = 12, reducbc = 50, cfop = 5103 WHERE codprod = 1");
    regra(1, {{"cst", "000"}, {"aliqicms", 1}});
    EXPECT_THAT(itens(bonificacao(), "cfop"), ElementsAre("5910"));
    banco.ExecutaSQL("DELETE FROM estcfop");

    // CFOP, CST and the halved base come from the edited sale, but the rate is 18 and not the 12
    // written there. Customer 7 is in another state, with no sale to follow, and gets the default.
    EXPECT_THAT(itens(gravaPedido({ItemDe(1, 10, 10)}), colunas), ElementsAre("5103|020|50|18"));
    EXPECT_THAT(
        itens(gravaPedido({ItemDe(1, 10, 10)}, [&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 7); }), "cfop, cst"),
        ElementsAre("6102|000"));
}

TEST_F(NFeDoPedido, WithNoRuleOnlyInvoicesToTheSameKindOfBuyerAreFollowed)
{
    // Customer 2 is a consumer; 4 and 7 are companies, 7 in another state.
    banco.executaRoteiro("UPDATE filiais SET enquadfisco = 1; INSERT INTO fc_paramsimples VALUES (1, 2.5);"
                         "UPDATE cliente SET inscestrg = '0623079040081' WHERE codigo IN (4, 7)");
    const auto vende = [&](int cliente) {
        return itens(gravaPedido({ItemDe(1, 10, 10)}, [&](tve_Venda& p) { vnd_CarregaCliente(banco, p, cliente); }),
                     "cfop, cst");
    };
    EXPECT_THAT(vende(4), ElementsAre("5102|102"));
    // Just the first sale becomes 101. The consumer's sale does not take it over, and the
    // company's next one looks past the consumer's newer 102 to reach it.
    banco.ExecutaSQL("UPDATE fc_nfi SET cst = '101'");
    EXPECT_THAT(vende(2), ElementsAre("5102|102"));
    EXPECT_THAT(vende(4), ElementsAre("5102|101"));

    // Puts a consumer's 102 on top again before the buyer's kind is erased from the notes; the
    // company must still get 101.
    EXPECT_THAT(vende(2), ElementsAre("5102|102"));
    banco.ExecutaSQL("UPDATE fc_nf SET contribuinte = NULL");
    EXPECT_THAT(vende(4), ElementsAre("5102|101")) << "older notes do not say who bought, but 102 does";

    banco.ExecutaSQL("UPDATE filiais SET enquadfisco = 3");
    EXPECT_THAT(vende(7), ElementsAre("6102|000"));
    // 6108 is the CFOP for a buyer in another state who is not a contributor. Customer 7 has a
    // state registration, so notes with it must not be followed, whether contribuinte is null or
    // '0'.
    for (const char* comprador : {"NULL", "'0'"}) {
        banco.executaRoteiro(QString("UPDATE fc_nfi SET cfop = 6108 WHERE cfop = 6102;"
                                     "UPDATE fc_nf SET contribuinte = %1 WHERE resp = 7")
                                 .arg(comprador));
        EXPECT_THAT(vende(7), ElementsAre("6102|000"));
    }
}

TEST_F(NFeDoPedido, WithNoRuleAnInvoiceIsFollowedWhereItsBuyerLivedAndWhileTheProductIsTaxedTheSame)
{
    banco.ExecutaSQL("UPDATE cliente SET inscestrg = '0623079040081' WHERE codigo IN (4, 7)");
    const auto vende = [&](int cliente) {
        return itens(gravaPedido({ItemDe(1, 10, 10)}, [&](tve_Venda& p) { vnd_CarregaCliente(banco, p, cliente); }),
                     "cfop, cst");
    };
    EXPECT_THAT(vende(4), ElementsAre("5102|000"));
    // The buyer moves to Minas Gerais, the state of customer 7. The earlier note was issued for a
    // sale inside São Paulo, so it must not become the model for sales to the new state.
    banco.ExecutaSQL("UPDATE cliente SET municipio = 3106200 WHERE codigo = 4");
    EXPECT_THAT(vende(7), ElementsAre("6102|000"));

    banco.ExecutaSQL("UPDATE cliente SET municipio = 3550308 WHERE codigo = 4");
    // With 'F' the taxed notes no longer fit and 5405|060 is worked out anew; back at 'T' the 060
    // note is passed over in turn.
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = 'F' WHERE codigo = 1");
    EXPECT_THAT(vende(4), ElementsAre("5405|060"));
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = 'T' WHERE codigo = 1");
    EXPECT_THAT(vende(4), ElementsAre("5102|000"));
    banco.ExecutaSQL("UPDATE fc_nfi SET cst = '010', cfop = 5403");
    EXPECT_THAT(vende(4), ElementsAre("5403|010")) << "the shop's own choice";

    for (const auto& [letra, cst] : {std::pair("I", "5102|040"), {"T", "5102|000"}, {"N", "5102|041"}}) {
        banco.ExecutaSQL("UPDATE fc_nfi SET cst = $1, cfop = 5102", {cst == QString("5102|000") ? "040" : "000"});
        banco.ExecutaSQL("UPDATE estoque SET icms_sai = $1 WHERE codigo = 1", {letra});
        EXPECT_THAT(vende(4), ElementsAre(cst));
    }
    // The product is still 'N' from the last round. Branch and notes move to regime 1 together, so
    // the notes' regime agrees with the issuer's and their 102 is followed.
    banco.executaRoteiro(
        "UPDATE filiais SET enquadfisco = 1; UPDATE fc_nf SET crt = '1'; UPDATE fc_nfi SET cst = '102'");
    EXPECT_THAT(vende(4), ElementsAre("5102|102")) << "what the accountant chose, though it is not taxed";
}

TEST_F(NFeDoPedido, WithNoRuleTheNextInvoiceKeepsThePovertyFundAndTheDeferral)
{
    const auto vende = [&] {
        return itens(gravaPedido({ItemDe(1, 10, 10)}), "cst, bicms, vl_fcp, valordiferimento, vl_fcpst");
    };
    banco.ExecutaSQL("UPDATE aliquota SET aliq_fcp = 2");
    // The second round follows the invoice of the first, which shows that the fund of 2% on 100 is
    // neither lost nor added twice.
    for (int vez = 0; vez < 2; ++vez)
        EXPECT_THAT(vende(), ElementsAre("000|100|2|0|0"));
    // The reduction leaves a base of 50: the fund is 2% of it, 1, and the 18% tax of 9 is deferred
    // in full.
    banco.ExecutaSQL("UPDATE fc_nfi SET cst = '051', reducbc = 50, percdiferimento = 100");
    EXPECT_THAT(vende(), ElementsAre("051|50|1|9|0"));
    // The reduction and deferral written above are still in the older rows, but 210 uses neither.
    // The substitution base is 100 plus the margin of 50, and 2% of 150 is 3.
    banco.ExecutaSQL("UPDATE fc_nfi SET cst = '210', mvast = 50, aliq_fcpst = 2");
    EXPECT_THAT(vende(), ElementsAre("210|100|2|0|3"));
}

TEST_F(NFeDoPedido, ABonusClosedAtZeroIsInvoicedAtWhatItsGoodsAreWorth)
{
    const int venda = bonificacao();
    // The closing comes before the invoice. The price must survive it as 9.99, with no discount
    // that would bring the item down to zero.
    FechamentoPedido fechamento(banco, venda);
    fechamento.ProcessaFechamento(fechamento.pagamentoInicial());
    EXPECT_THAT(itens(venda, "cfop, unitario, descto"), ElementsAre("5910|9.99|0"));
}

TEST_F(NFeDoPedido, TheIssuingBranchsStateAndRegimeHold)
{
    // The rule carries both a CST and a CSOSN, so that the issuer's regime picks one. The row for
    // MG below replaces the margin of 40 by 55 and adds the fund of 2%.
    regra(1, {{"cst", "010"}, {"csosn", "101"}, {"aliqicms", 1}, {"mvast", 40}});
    banco.ExecutaSQL("UPDATE cliente SET inscestrg = '0623079040081' WHERE codigo IN (4, 7)");
    banco.ExecutaSQL("INSERT INTO esticmsinteruf (codigo, uf, aliqfcp, mvast) VALUES (1, 'MG', 2, 55)");
    EXPECT_THAT(itens(gravaPedido({ItemDe(1, 10, 10)}, [&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 7); }),
                      "cfop, aicms, aliq_fcp, mvast"),
                ElementsAre("6102|12|2|55"));

    // From here customer 4 is billed from Bahia: the sale becomes interstate (6102), takes the
    // CSOSN 101 with that branch's rate of 2.56, and states no margin.
    abreFilialNaBahia();
    EXPECT_THAT(itens(gravaPedido({ItemDe(1, 10, 10)}), "cfop, cst, aicms, mvast, codpiscof"),
                ElementsAre("6102|101|2.56|0|2"));
    EXPECT_THAT(linhas("SELECT codfil FROM fc_nf ORDER BY codigo"), ElementsAre("1", "2"));
}

TEST_F(NFeDoPedido, TheInvoiceComesToWhatIsCharged)
{
    const auto com = [](Currency valor) { return [=](tve_Venda& p) { p.descAcres = valor; }; };
    const QList<NovoItem> tres{ItemDe(1, 1, 10), ItemDe(2, 1, 10), ItemDe(4, 1, 10)};
    const char* colunas = "unitario, descto, outros";
    // A third of 10 is 3.33, and the last item takes the cent left over. A surcharge is shared in
    // the same way, in outros.
    EXPECT_THAT(itens(gravaPedido(tres, com(-10)), colunas), ElementsAre("10|3.33|0", "10|3.33|0", "10|3.34|0"));
    EXPECT_THAT(itens(gravaPedido(tres, com(1)), colunas), ElementsAre("10|0|0.33", "10|0|0.33", "10|0|0.34"));
    // The discount now goes into the unit price. For 3000 units charged at 1000 the price is
    // 0.3333, which comes to 999.90, and the missing 0.10 goes to outros.
    GravaConfig("AtNoDescImpressao", "TRUE");
    EXPECT_THAT(itens(gravaPedido(tres, com(-10)), colunas), ElementsAre("6.67|0|0", "6.67|0|0", "6.66|0|0"));
    EXPECT_THAT(itens(gravaPedido({ItemDe(1, 3000, 1)}, com(-2000)), colunas), ElementsAre("0.3333|0|0.1"));
    EXPECT_THAT(
        linhas(
            "SELECT n.totnf - v.valor FROM fc_nf n JOIN fc_nfref r ON r.codnf = n.codigo JOIN venda v ON v.codigo = r.codvnd"),
        testing::Each("0"));
}

TEST_F(NFeDoPedido, GoodsReturnedBeforeTheInvoiceStayOutWithTheirShareOfDiscountAndFreight)
{
    // Both products are worth 100, so each carries 10 of the discount and 5 of the freight. With 4
    // of its 10 units back, product 1 keeps six tenths of them: 6 and 3.
    const int venda = gravaPedido({ItemDe(1, 10, 10), ItemDe(2, 1, 100)}, [](tve_Venda& p) {
        p.descAcres = -20;
        p.frete = 10;
    });
    const auto devolve = [&](int produto, Currency quant) {
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
        RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = produto, .quant = quant});
        FinalizaDevolucao(banco, devolucao, {.credito = TotalItensDevolucao(devolucao)});
    };
    devolve(1, 4);
    // Built between the two returns, so it still has product 2 when confere compares it with the
    // order.
    const tNfeNota aberta = NotaDoPedido(banco, vnd_CarregaVenda(banco, venda));
    devolve(2, 1);
    EXPECT_THROW(aberta.versoes.first().confere(banco), Abortado) << "it would state what came back";
    EXPECT_THAT(itens(venda, "codprod, quant, unitario, descto, frete"), ElementsAre("1|6|10|6|3"));

    // Unlinks the invoice so that the order can be tried again. Once the last 6 units are back,
    // nothing is left to invoice.
    banco.executaRoteiro("DELETE FROM fc_nfref");
    devolve(1, 6);
    EXPECT_EQ(GerarNfe(banco, venda, false), 0);
    EXPECT_THAT(ultimaMensagem(), Contem("não tem itens para a Nota Fiscal"));
}

TEST_F(NFeDoPedido, ARejectedInvoiceThatStatesWhatCameBackOrWasTakenOffSinceIsNotSentAgain)
{
    transmissor.liga();
    transmissor.modo("reject 778");
    NovoItem caixa = ItemDe(8, 1, 48);
    caixa.fator = 12;
    const int venda = gravaPedido({ItemDe(2, 5, 20), caixa, ItemDe(1, 3, 10)});
    const int rejeitada = GerarNfe(banco, venda, false);
    ProcessaNFe(banco, rejeitada);
    transmissor.normal();
    // Nothing has come back yet, so a quantity raised by hand from 5 to 6 must pass the check.
    banco.executaRoteiro("UPDATE fc_nfi SET quant = quant + 1 WHERE codprod = 2");
    ExigeVendasDaNota(banco, rejeitada); // What was typed in it goes out.

    const QList<tve_Itens> itens = vnd_CarregaVenda(banco, venda).itens;
    // Product 1 leaves by removal, the other two by return. The return counts cans and not boxes,
    // which leaves 11 of 12; product 2 has 4 left against the 6 typed in the note.
    RetiraItensDaVenda(banco, {std::ranges::find(itens, 1, &tve_Itens::codProd)->chavePri}, 1);
    Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
    for (const int produto : {2, 8})
        RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = produto, .quant = 1});
    FinalizaDevolucao(banco, devolucao, {.credito = TotalItensDevolucao(devolucao)});
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, rejeitada); }),
                AllOf(Contem("1.CAFE TORRADO SERRA AZUL 250G: a nota tem 3, e ficaram 0\n"),
                      Contem("2.AZEITE DE OLIVA BOM SABOR 250ML: a nota tem 6, e ficaram 4\n"),
                      Contem("8.GUARANA PRIMAVERA LATA 350ML: a nota tem 12, e ficaram 11\n"), Contem("gere outra")));
    // 0,9167 of a box is a little more than eleven cans.
    EXPECT_TRUE(ProcessaNFe(banco, GerarNfe(banco, venda, false))) << ultimaMensagem().toStdString();
}

TEST_F(NFeDoPedido, TheSizeThatCameBackLeavesWithItsOwnDiscount)
{
    GravaConfig("Est_GradeCor", "TRUE");
    // Two sizes of one product and colour, with a discount on the first. Taking back the other
    // must leave the 20 whole; sharing it by product alone would leave 10.
    NovoItem pequena = ItemDe(10, 2, 50, {-20}), grande = ItemDe(10, 2, 50);
    pequena.grade = pequena.cor = grande.cor = 1;
    grande.grade = 2;
    const int venda = gravaPedido({pequena, grande});
    Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
    RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = 10, .grade = 2, .cor = 1, .quant = 2});
    FinalizaDevolucao(banco, devolucao, {.credito = TotalItensDevolucao(devolucao)});
    EXPECT_THAT(itens(venda, "quant, unitario, descto"), ElementsAre("2|50|20"));
}

TEST_F(NFeDoPedido, EqualGoodsSoldAtTwoDiscountsStayAtWhatTheReturnLeftOfTheirPrice)
{
    // The 12 units cost 100 + 40 = 140, and the return is valued at their average: 10/12 of 140 is
    // 116.67. The 2 left must come to 23.33, hence 40 less 16.67.
    const int venda = gravaPedido({ItemDe(2, 10, 20, {-100}), ItemDe(2, 2, 20)});
    Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
    RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = 2, .quant = 10});
    const Currency devolvido = TotalItensDevolucao(devolucao);
    FinalizaDevolucao(banco, devolucao, {.credito = devolvido});
    EXPECT_EQ(devolvido, 116.67_rs);
    EXPECT_THAT(itens(venda, "quant, unitario, descto"), ElementsAre("2|20|16.67"));
    // Marks the note as authorised. The 140 charged less the 116.67 returned equals its total, so
    // nothing was charged beyond it.
    banco.executaRoteiro("UPDATE fc_nf SET nfe_sit = 'A'");
    EXPECT_EQ(CobradoAlemDaNota(banco, venda, 140), 0);
}

TEST_F(NFeDoPedido, AClosedOrdersInvoiceSaysWhatWasPaid)
{
    const int venda = emBoleto();
    EXPECT_THAT(NotaDoPedido(banco, vnd_CarregaVenda(banco, venda)).obsC, Contem("Formas de Pagamento: Boleto."));
    // A payment of kind CC does not displace Boleto in the text, while DN does.
    InserePagtoEspecies(banco, venda, {{"CC", 950}});
    EXPECT_THAT(NotaDoPedido(banco, vnd_CarregaVenda(banco, venda)).obsC, Contem("Formas de Pagamento: Boleto."));
    banco.ExecutaSQL("UPDATE at_pedpg SET especie = 'DN'");
    EXPECT_THAT(NotaDoPedido(banco, vnd_CarregaVenda(banco, venda)).obsC, Contem("Formas de Pagamento: Dinheiro."));
}

TEST_F(NFeDoPedido, TheOrdersFreightOverridesItsManifests)
{
    const int primeiro = emBoleto(), segundo = emBoleto();
    banco.ExecutaSQL("INSERT INTO at_rneio (codigo, transmodo, transplaca, transuf) VALUES (3, '0', 'ABC1D23', 'SP')");
    banco.ExecutaSQL("INSERT INTO at_rneioi (codigo, pedido) VALUES (3, $1), (3, $2)", {primeiro, segundo});
    // The manifest has no carrier yet, so the order is refused instead of being invoiced without
    // one.
    EXPECT_EQ(GerarNfe(banco, primeiro, false), 0);
    EXPECT_THAT(ultimaMensagem(), Contem("Pedido de Venda n° 1 está ligado ao Romaneio n° 3."));

    banco.ExecutaSQL("UPDATE at_rneio SET transport = 9");
    const int nota = GerarNfe(banco, primeiro, false);
    // The first order was invoiced before this and keeps the manifest's data; the second has
    // freight of its own, which wins over the same manifest.
    GravaConfig("AtFreteNoPedido", "TRUE");
    salvaTransportadorPedido(
        banco, segundo, {.modo = "1", .transportador = 9, .placa = "XYZ9A87", .uf = "SP", .volumes = 4, .pesoB = 30});
    GerarNfe(banco, segundo, false);
    EXPECT_THAT(linhas("SELECT transport_mode, transport, transportplaca, nfe_vol FROM fc_nf ORDER BY codigo"),
                ElementsAre("0|9|ABC1D23|0", "1|9|XYZ9A87|4"));

    // Asking again gives back the code of the existing invoice, not 0 or a new one.
    EXPECT_EQ(GerarNfe(banco, primeiro, true), nota);
    EXPECT_EQ(
        ultimaMensagem(),
        "Pedido de Venda já vinculado a Nota Fiscal.\nPara enviá-la ou imprimi-la, use Retaguarda, Fiscal, Notas Fiscais.");
}

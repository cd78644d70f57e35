/*
 * Checks how a requested or typed item becomes an invoice row with its codes, bases and taxes.
 * Items reach that point by two paths, IncorporaItens for what another screen hands over and
 * DigitacaoDeItem for the dialog, and several tests run both to hold them to the same result.
 * CompletaItem, cadGrade, verificaInfoGrid and TotalizaItens then derive, merge, check and add up
 * the rows. The outcome depends on the parties of the invoice and on product, rule and state
 * tables, which the tests change before asking for an item.
 */
#include "core/Configuracao.h"
#include "core/fiscal/Rateio.h"
#include "nfe/nota/DigitacaoDeItem.h"
#include "nfe/nota/Incorporacao.h"
#include "nfe/support/TesteComNotas.h"
#include "platform/Formatos.h"

using testing::ElementsAre;

namespace {

class ItensDeNota : public TesteComNotas {
protected:
    /// That many at 10.00, taxed at 18%.
    static ItemFaturado item(Currency quant, int codigo = 1)
    {
        ItemFaturado novo{{.codigo = codigo,
                           .cfop = 5102,
                           .quant = quant,
                           .unitario = 10,
                           .cst = "000",
                           .cstIpi = "53",
                           .aliqIcms = 18}};
        // Taken from the amounts as they are here. A test that changes the price or a charge
        // afterwards keeps this base until something works it out again.
        novo.baseIcms = novo.subtotal();
        return novo;
    }

    /// CFOP, CST, IPI situation, base and ICMS of the row that the item becomes.
    QString incorpora(const tNfeItens& pedido, const PartesDaNota& partes)
    {
        // The request must yield a row: a service, for one, is left out and there would be no
        // first element to read.
        const ItemFaturado linha = IncorporaItens(banco, {pedido}, partes).at(0);
        return QStringList{QString::number(linha.cfop), linha.cst, linha.cstIpi, CurrToStr(linha.baseIcms),
                           CurrToStr(linha.valorIcms())}
            .join(u'|');
    }

    /// Ten of product 2 at 10.00, as far as the tax code.
    DigitacaoDeItem digita(const QString& cst, PedidoDeItem pedido)
    {
        // The calls follow the order of the dialog. The tax code is left last because what it
        // proposes and works out rests on the product and on the subtotal of 100.
        DigitacaoDeItem digitacao(banco, std::move(pedido));
        digitacao.escolheProduto({.codigo = 2});
        digitacao.item.quant = digitacao.item.unitario = 10;
        digitacao.calculaSubtotal();
        digitacao.item.cst = cst;
        digitacao.saiuDoCst();
        return digitacao;
    }

    /// The same sale to a company that is registered for ICMS.
    PartesDaNota partesComInscricao(int pessoa)
    {
        // Written before the parties are read, and it stays in the database: a later partes(7) in
        // the same test also gives a registered company.
        banco.ExecutaSQL("UPDATE cliente SET inscestrg = '110042490114' WHERE codigo = $1", {pessoa});
        return partes(pessoa);
    }

    // Works on a copy, so the shared parties keep their regime. Regime 1 is the Simples; the row
    // checks below use 3 for the normal one.
    static PartesDaNota noSimples(PartesDaNota partes)
    {
        partes.filial.enquadFisco = 1;
        return partes;
    }

    // Persons 1 and 4 are in the store's state, 5 is a consumer in Bahia and 7 a company in Minas
    // Gerais. All four are read before the body of a test runs, so a test that changes the clients
    // has to call partes again.
    const PartesDaNota noEstado = partes(1);
    const PartesDaNota fora = partes(5);
    const PartesDaNota empresa = partesComInscricao(4);
    const PartesDaNota empresaEmMinas = partesComInscricao(7);
};

TEST_F(ItensDeNota, LinesMergeOnlyWhenNothingButTheirAmountsDiffers)
{
    ItensDaNota itens;
    for (const int quant : {2, 3}) {
        ItemFaturado linha = item(quant);
        linha.frete = 1;
        EXPECT_EQ(cadGrade(itens, linha, noEstado), 0);
    }
    // Rows of 2 and 3 at 10.00 become one of 50, with ICMS of 9 at 18%. The two freights of 1 add
    // up and bring the invoice to 52.
    const TotaisDaNota totais = TotalizaItens(itens, false);
    EXPECT_THAT((QList{totais.itens, totais.icms, totais.frete, totais.nota()}), ElementsAre(50, 9, 2, 52));

    // Each entry changes one thing and must open a new row. The setting comes last because it
    // stays on and would keep every later row apart, whatever its difference.
    const std::function<void(ItemFaturado&)> diferencas[] = {
        [](auto& i) { i.unitario = 11; },
        [](auto& i) { i.eanEmb = "0789"; },
        [](auto& i) { i.cfop = 5910; },
        [](auto& i) { i.aliqIcms = 12; },
        [](auto& i) { i.descComp = "AZUL"; },
        [](auto& i) { i.lote = true; },
        [](auto&) { GravaConfig("AtPedItemDuplicadoGrid", "TRUE"); }};
    for (const auto& muda : diferencas) {
        ItemFaturado linha = item(1);
        muda(linha);
        const auto proxima = std::ssize(itens);
        EXPECT_EQ(cadGrade(itens, linha, noEstado), proxima);
    }
    EXPECT_EQ(itens[0].quant, 5);
}

TEST_F(ItensDeNota, TwoWeighingsStayApartWhenTheirSumWouldMoveACent)
{
    // 0.355 x 39.90 is 14.1645, so each weighing costs 14.16 and both 28.32. Merged, 0.710 x 39.90
    // would give 28.33, a cent more than the two labels.
    ItemFaturado queijo = item(0.355_rs);
    queijo.unitario = 39.90_rs;
    ItensDaNota itens;
    cadGrade(itens, queijo, noEstado);
    cadGrade(itens, queijo, noEstado);
    EXPECT_EQ(TotalizaItens(itens, false).nota(), 28.32_rs);
}

TEST_F(ItensDeNota, TheNineHundredAndFirstRowIsRefused)
{
    ItensDaNota itens;
    for (int codigo = 1; codigo <= 900; ++codigo)
        cadGrade(itens, item(1, codigo), noEstado);
    EXPECT_THAT(falhaDe([&] { cadGrade(itens, item(1, 901), noEstado); }), Contem("mais que 900 itens"));
    // A full invoice still takes goods that merge into a row it already has: product 7 sits at
    // index 6.
    EXPECT_EQ(cadGrade(itens, item(1, 7), noEstado), 6);
}

TEST_F(ItensDeNota, ARowGetsItsWholeCfopAndItsDerivedTaxes)
{
    PartesDaNota entrada = fora;
    entrada.entrada = true;
    // Three digits get their first from direction and state. A whole code is moved between states,
    // and the substitution codes change their ending as well: 5405 outside becomes 6404, and 6404
    // at home becomes 5405. An entry code such as 1202 keeps its direction, and 0 stays empty.
    const std::tuple<int, PartesDaNota, int> casos[] = {
        {102, noEstado, 5102}, {102, fora, 6102},      {102, entrada, 2102},   {405, fora, 6404},
        {5405, fora, 6404},    {6404, noEstado, 5405}, {1202, noEstado, 1202}, {0, noEstado, 0}};
    for (const auto& [pedido, partes, esperado] : casos)
        EXPECT_EQ(CompletaItem({{.cfop = pedido}}, partes).cfop, esperado) << pedido;

    // The tax of 18 on 100 is deferred by 33.33%, which is 6, and 12 remain due. PIS code 03
    // charges per unit, so 0.05 is an amount in money: ten units owe 0.50, not 0.05% of the value.
    ItemFaturado linha = item(10);
    linha.cst = "051";
    linha.percDiferimento = 33.33_rs;
    linha.cstPis = "03";
    linha.aliqPis = 0.05_rs;
    linha = CompletaItem(linha, noEstado);
    EXPECT_THAT((QList{linha.valorIcms(), linha.valorDiferimento, linha.valorPis()}), ElementsAre(12, 6, 0.50_rs));

    // A gift brings no revenue.
    linha = item(10);
    linha.cfop = 5910;
    linha.cstPis = "01";
    linha.aliqPis = 1.65_rs;
    linha = CompletaItem(linha, noEstado);
    // The text is the code 07 followed by an amount of 0.
    EXPECT_EQ(linha.cstPis + CurrToStr(linha.valorPis()), "070");
}

TEST_F(ItensDeNota, SubstitutionTakesOffWhatTheGoodsBearAndGoesByTheBuyersState)
{
    banco.executaRoteiro(
        "UPDATE estoque SET mrgsubst = 40 WHERE codigo = 2; INSERT INTO fc_paramsimples VALUES (1, 2.5)");
    // The margin raises 100 to 140, on which 18% is 25.20. The goods' own ICMS comes off: 18
    // within the state leaves 7,2, and 12 to Minas Gerais leaves 13,2. The Simples deducts the
    // same amounts although its invoice charges no such ICMS.
    const struct {
        PartesDaNota partes;
        QString cst, st;
    } casos[] = {{empresa, "010", "18|7,2"},
                 {empresaEmMinas, "010", "18|13,2"},
                 {noSimples(empresa), "201", "18|7,2"},
                 {noSimples(empresa), "202", "18|7,2"},
                 {noSimples(empresaEmMinas), "201", "18|13,2"},
                 {empresa, "090", "18|7,2"},
                 {empresaEmMinas, "090", "18|13,2"},
                 {noSimples(empresa), "900", "18|7,2"},
                 {noSimples(empresaEmMinas), "900", "18|13,2"},
                 // Withheld earlier, or not taxed: none is charged, whatever margin comes with it.
                 {empresaEmMinas, "060", "0|0"},
                 {empresa, "051", "0|0"},
                 {noSimples(empresaEmMinas), "400", "0|0"}};
    const auto st = [](const ItemFaturado& item) { return CurrToStr(item.pSt) + "|" + CurrToStr(item.valorSt); };
    for (const auto& [partes, cst, esperado] : casos) {
        const tNfeItens pedido{.codigo = 2, .cfop = 405, .quant = 10, .unitario = 10, .cst = cst, .mvaSt = 40};
        // The margin of 40 arrives with the request here and from the product in the dialog, and
        // both must end in the same amount.
        EXPECT_EQ(st(IncorporaItens(banco, {pedido}, partes).at(0)), esperado);
        EXPECT_EQ(st(digita(cst, {partes}).item), esperado);
    }
    // Under 90 the invoice states the goods' own ICMS too, and under 900 none; without a margin, neither.
    const auto icms = [&](const QString& cst, const PartesDaNota& partes, Currency mva) {
        return incorpora({.codigo = 2, .cfop = 949, .quant = 10, .unitario = 10, .cst = cst, .mvaSt = mva}, partes);
    };
    EXPECT_EQ(icms("090", empresa, 40), "5949|090|53|100|18");
    EXPECT_EQ(icms("900", noSimples(empresa), 40), "5949|900|53|0|0");
    EXPECT_EQ(icms("090", empresa, 0), "5949|090|53|0|0");
    GravaConfig("NFLumarel", "TRUE");
    // With this setting the dialog takes 17% for this buyer: 23.80 on 140, less 12, is 11,8.
    EXPECT_EQ(st(digita("010", {empresaEmMinas}).item), "17|11,8");
}

TEST_F(ItensDeNota, TheReductionComesWithTheRateOrFromWhatWasConfirmed)
{
    // Products 1 and 2 have a rule in estcfop, while 13 has only the rate of its own record. Rate
    // 90 carries a reduction of 33.33%, rate 91 one of 10%, and rate 1 none.
    banco.executaRoteiro(
        "INSERT INTO aliquota (codigo, valor, reducaobasecalculo) VALUES (90, 18, 33.33), (91, 18, 10);"
        "INSERT INTO estcfop (codigo, aliqicms) VALUES (1, 90), (2, 1);"
        "UPDATE estoque SET aliquota = 91 WHERE codigo IN (2, 13)");
    const auto vende = [&](int produto, const PartesDaNota& partes, const QString& cst = {}) {
        return incorpora({.codigo = produto, .cfop = 102, .quant = 10, .unitario = 10, .cst = cst}, partes);
    };
    // The reduction leaves 66,67 of 100 and turns the code into 020. The state of the buyer
    // changes only the rate: 18% gives 12 and 12% gives 8.
    EXPECT_EQ(vende(1, empresa), "5102|020|53|66,67|12");
    EXPECT_EQ(vende(1, empresaEmMinas), "6102|020|53|66,67|8");
    // The rule wins over the product's own rate 91 entirely, so the 10% that belongs to 91 must
    // not slip in.
    EXPECT_EQ(vende(2, empresa), "5102|000|53|100|18") << "its rule has a rate without a reduction";
    EXPECT_EQ(vende(13, empresa), "5102|020|53|90|16,2");
    // A reduction confirmed for the product comes before the one of its rule: half of 100 at 18%
    // is 9.
    banco.ExecutaSQL("INSERT INTO estout (codigo, icmreduc) VALUES (1, 50)");
    EXPECT_EQ(vende(1, empresa), "5102|020|53|50|9");
    // What goes back to its supplier, bought whole and without ICMS.
    EXPECT_EQ(
        incorpora({.codigo = 1, .cfop = 202, .quant = 10, .unitario = 10, .cst = "020", .icmsDado = true}, empresa),
        "5202|020|53|0|0");
}

TEST_F(ItensDeNota, AConsumerOfAnotherStateReturnsNoPovertyFund)
{
    banco.ExecutaSQL("INSERT INTO esticmsinteruf (codigo, uf, aliqfcp) VALUES (2, 'BA', 2), (2, 'MG', 2)");
    // Both states have 2% registered, so only the kind of buyer can explain the difference: 2 on
    // 100 for the company and nothing for the consumer.
    for (const auto& [pessoa, fcp] : {std::pair(fora, 0), {empresaEmMinas, 2}}) {
        PartesDaNota devolucao = pessoa;
        devolucao.entrada = true;
        const tNfeItens pedido{.codigo = 2, .cfop = 202, .quant = 10, .unitario = 10, .cst = "000"};
        EXPECT_EQ(IncorporaItens(banco, {pedido}, devolucao).at(0).valorFcp, fcp);
        DigitacaoDeItem digitacao = digita("000", {devolucao});
        digitacao.item.cfop = 2202;
        // No rate is typed. Entering and leaving the field is enough to bring in the registered
        // one, and completing the row afterwards must not change the outcome.
        digitacao.entrouNaAliqFcp();
        digitacao.saiuDaAliqFcp();
        EXPECT_EQ(CompletaItem(digitacao.item, devolucao).valorFcp, fcp);
    }
}

TEST_F(ItensDeNota, PisAndCofinsAreNotChargedOnSubstitutionWithheldEarlier)
{
    // The base is 100 in both cases. The 9 of substitution joins it only under 010, where this
    // invoice charges it.
    for (const auto& [cst, base] : {std::pair("060", 100), {"010", 109}}) {
        ItemFaturado linha = item(10);
        linha.cst = cst;
        linha.valorSt = 9;
        linha.cstPis = "01";
        EXPECT_EQ(CompletaItem(linha, noEstado).basePis, base);
    }
}

TEST_F(ItensDeNota, SubstitutionWorkedOutFromAMarginGoesWithItAndTypedAmountsStay)
{
    banco.ExecutaSQL("UPDATE estoque SET mrgsubst = 40 WHERE codigo = 2");
    DigitacaoDeItem semMargem = digita("010", {empresa});
    // Gives the item a poverty fund on the substitution as well, so that removing the margin has
    // two amounts to clear.
    semMargem.item.baseFcpSt = semMargem.item.baseSt;
    semMargem.item.aliqFcpSt = 2;
    semMargem.saiuDaAliqFcpSt();
    semMargem.item.mvaSt = 0;
    semMargem.calculaSubstituicao();
    EXPECT_EQ(semMargem.item.valorSt + semMargem.item.valorFcpSt, 0);

    DigitacaoDeItem outroProduto = digita("010", {empresa});
    outroProduto.escolheProduto({.codigo = 1});
    EXPECT_EQ(outroProduto.item.valorSt, 0);

    // Under 060 the amounts record what was withheld earlier. They come from the operator and not
    // from a margin, so recalculating must leave them alone.
    DigitacaoDeItem retido = digita("060", {empresa});
    retido.item.baseSt = 50;
    retido.item.valorSt = 9;
    retido.recalcula();
    EXPECT_EQ(retido.item.valorSt, 9);
}

TEST_F(ItensDeNota, IcmsIsDueOnEveryChargeBeforeTheReduction)
{
    DigitacaoDeItem digitacao = digita("020", {empresa});
    digitacao.item.frete = 15;
    digitacao.item.outros = 5;
    digitacao.item.reducBC = 50;
    digitacao.calculaSubtotal();
    // 100 of goods, 15 of freight and 5 of other charges make 120, and the reduction of 50%
    // applies to that sum. Reducing the goods alone would give 70.
    EXPECT_EQ(digitacao.item.baseIcms, 60);
    digitacao.item.motivoDeson = "9";
    digitacao.saiuDoMotivoDeson();
    // The relief is the tax on the half left out of the base: 18% of 60.
    EXPECT_EQ(digitacao.item.valorIcmsDeson, 10.80_rs);

    EXPECT_EQ(incorpora({.codigo = 2, .cfop = 102, .quant = 10, .unitario = 20, .frete = 20}, empresa),
              "5102|000|53|220|39,6");
}

TEST_F(ItensDeNota, ABuyerWhoPaysNoIcmsGetsNeitherCreditNorSubstitutionFromTheSimples)
{
    // A sale falls back to 102 and loses its substitution CFOP, but 5929 keeps its own. Code 500,
    // withheld earlier, and the return 5202 are left as they are.
    const std::tuple<int, QString, QString> casos[] = {{5405, "202", "5102|102"}, {5401, "201", "5101|102"},
                                                       {5102, "101", "5102|102"}, {5929, "900", "5929|102"},
                                                       {5405, "500", "5405|500"}, {5202, "900", "5202|900"}};
    for (const auto& [cfop, cst, esperado] : casos) {
        ItemFaturado linha = item(10);
        linha.cfop = cfop;
        linha.cst = cst;
        linha.mvaSt = 40;
        linha.baseSt = linha.valorSt = 5;
        const ItemFaturado vendida = CompletaItem(linha, noSimples(noEstado));
        EXPECT_EQ(QString::number(vendida.cfop) + "|" + vendida.cst, esperado);
        // The substitution disappears exactly where the code became 102. The same row sold to a
        // registered company keeps its code.
        EXPECT_EQ(vendida.valorSt == 0, vendida.cst == "102");
        EXPECT_EQ(CompletaItem(linha, noSimples(empresa)).cst, cst);
    }
}

TEST_F(ItensDeNota, EachRowCheckNamesItsRowAndItsReason)
{
    // The defaults describe a row that passes, so each case states only what makes it fail. A
    // discount of 10, for instance, brings the single unit at 10 down to nothing.
    const struct {
        int cfop = 5102;
        QString cst = "000", ipi = "53";
        Currency desconto;
        bool entrada = false, simples = false;
        QString motivo;
    } casos[] = {
        {.cfop = 5656, .motivo = "obrigatório definir uma modalidade de Frete"},
        {.cfop = 7102, .motivo = "CFOP informado é inválido."},
        {.cfop = 1102, .motivo = "Para operações de Saída"},
        {.entrada = true, .motivo = "Para operações de Entrada"},
        {.cst = "00", .motivo = "CST informado é inválido."},
        {.desconto = 10, .motivo = "Subtotal do item é inválido."},
        {.cst = "060", .motivo = "CFOP: 5102\n    CST: 060"},
        {.cfop = 5405, .cst = "500", .motivo = "CFOP/CST"},
        {.cst = "500", .simples = true, .motivo = "CFOP/CST"},
        {.cfop = 5405, .cst = "102", .simples = true, .motivo = "CFOP/CST"},
        {.ipi = "49", .motivo = "IPI é inválido para a operação de Saída."},
        {.cfop = 1102, .ipi = "50", .entrada = true, .motivo = "IPI é inválido para a operação de Entrada."},
    };
    for (const auto& caso : casos) {
        PartesDaNota nota = noEstado;
        nota.entrada = caso.entrada;
        nota.filial.enquadFisco = caso.simples ? 1 : 3;
        const ItemFaturado linha{{.cfop = caso.cfop,
                                  .quant = 1,
                                  .unitario = 10,
                                  .descto = caso.desconto,
                                  .cst = caso.cst,
                                  .cstIpi = caso.ipi}};
        // An accepted row becomes an empty refusal here, so it fails the comparison of the message
        // instead of throwing.
        EXPECT_THAT(verificaInfoGrid({linha}, nota, false).value_or(ItemRecusado()).motivo, Contem(caso.motivo));
    }

    ItensDaNota devolucao{item(1), item(1)};
    EXPECT_FALSE(verificaInfoGrid(devolucao, noEstado, false));
    // Two plain sales pass together. Once the first row is a return, the second is the one
    // refused, at index 1 counted from zero, with the list of codes that may accompany a return.
    devolucao[0].cfop = 5202;
    const ItemRecusado recusado = verificaInfoGrid(devolucao, noEstado, false).value();
    EXPECT_EQ(recusado.indice, 1);
    EXPECT_TRUE(recusado.motivo.startsWith("1.")) << "the product's code and name";
    EXPECT_THAT(recusado.motivo, Contem("serão aceitos: \n1201,1202,"));
}

TEST(Rateio, SharesAreCentsThatAddUpAndNeverOverdrawALine)
{
    // Each share is rounded to the cent and the last line with a value takes the rest, as in 3.33,
    // 3.33 and 3.34. In the third case each share of 0.005 rounds up to a cent, so the 0.02 is
    // used up after two lines and the others get 0. When no line has a value, the last one takes
    // everything.
    EXPECT_THAT(RateiaPelasLinhas(10, {30, 30, 30}), ElementsAre(3.33_rs, 3.33_rs, 3.34_rs));
    EXPECT_THAT(RateiaPelasLinhas(-15, {100, 50}), ElementsAre(-10, -5));
    EXPECT_THAT(RateiaPelasLinhas(0.02_rs, {1, 1, 1, 1}), ElementsAre(0.01_rs, 0.01_rs, 0, 0));
    EXPECT_THAT(RateiaPelasLinhas(-10, {30, 30, 30, 0}), ElementsAre(-3.33_rs, -3.33_rs, -3.34_rs, 0));
    EXPECT_THAT(RateiaPelasLinhas(1, {0, 0}), ElementsAre(0, 1));
}

TEST_F(ItensDeNota, HandedOverItemsTakeTheirCodesAndRatesFromTheRegistry)
{
    abreFilialNaBahia();
    banco.executaRoteiro("UPDATE cliente SET codfilnf = 2 WHERE codigo = 2;"
                         "UPDATE cliente SET naocontribuinte = '1' WHERE codigo = 6;"
                         "UPDATE cliente SET inscestrg = '12.345.678-9' WHERE codigo = 5;"
                         "UPDATE estoque SET origem = '1' WHERE codigo IN (13, 17);"
                         "INSERT INTO esticmsinteruf (codigo, uf, aliqicms) VALUES (13, 'MG', 2), (18, 'MG', 7);"
                         "INSERT INTO estout (codigo, cst, cstipi, icmreduc) VALUES (11, '020', '01', 50)");
    // Each request gets a quantity and price of 10 in the loop, so the bases start from 100. The
    // text is read as CFOP, CST, IPI code, base and ICMS.
    const struct {
        int pessoa;
        tNfeItens item;
        QString linha;
    } casos[] = {
        {1, {.codigo = 2, .cfop = 102, .descto = 10}, "5102|000|53|90|16,2"},
        {1, {.codigo = 3, .cfop = 405}, "5405|060|53|0|0"},
        {1, {.codigo = 5, .cfop = 102}, "5102|041|53|0|0"},
        {1, {.codigo = 11, .cfop = 102, .aliqIcms = 12, .reducBC = 25}, "5102|020|53|75|9"},
        {1, {.codigo = 11, .cfop = 102}, "5102|020|53|50|9"},
        {1, {.codigo = 11, .cfop = 102, .cst = "020"}, "5102|020|53|50|9"},
        {1, {.codigo = 17, .cfop = 102}, "5102|100|53|100|18"},
        {1, {.codigo = 2, .cfop = 929}, "5929|090|52|0|0"},
        {6, {.codigo = 2, .cfop = 929}, "5929|000|53|100|18"},
        // To a consumer in Bahia, whose identity card is no state registration.
        {5, {.codigo = 2, .cfop = 102}, "6102|000|53|100|7"},
        {5, {.codigo = 2, .cfop = 102, .cst = "000"}, "6108|000|53|100|7"},
        {5, {.codigo = 2, .cfop = 910, .cst = "000"}, "6910|000|53|100|7"},
        {5, {.codigo = 17, .cfop = 102, .cst = "100"}, "6108|100|53|100|4"},
        {5, {.codigo = 4, .cfop = 102}, "6102|040|53|0|0"},
        {5, {.codigo = 3, .cfop = 405}, "6404|060|53|0|0"},
        // To a company in Minas Gerais.
        {7, {.codigo = 2, .cfop = 102, .cst = "000"}, "6102|000|53|100|12"},
        {7, {.codigo = 17, .cfop = 102}, "6102|100|53|100|4"},
        {7, {.codigo = 13, .cfop = 102}, "6102|100|53|100|2"},
        {7, {.codigo = 18, .cfop = 102}, "6102|000|53|100|7"},
        // Invoiced by the store in Bahia.
        {2, {.codigo = 2, .cfop = 102}, "6102|102|53|0|0"},
        {2, {.codigo = 4, .cfop = 102}, "6102|300|53|0|0"},
    };
    // The entry is copied, so the quantity and the price can be filled in without touching the
    // table.
    for (auto [pessoa, pedido, linha] : casos) {
        pedido.quant = pedido.unitario = 10;
        EXPECT_EQ(incorpora(pedido, partes(pessoa)), linha);
    }
    GravaConfig("IND_ATIV", "0");
    // Own production sold to a consumer of another state gets 6107. The code 000 that was handed
    // over also keeps the registered reduction of 50% away, and the registered IPI code 01, meant
    // for entries, becomes 51 for this exit.
    EXPECT_EQ(incorpora({.codigo = 11, .cfop = 101, .quant = 1, .unitario = 100, .cst = "000"}, partes(5)),
              "6107|000|51|100|7");
}

TEST_F(ItensDeNota, EqualGoodsOfSeveralSalesAreOneRowAndAManufacturersIpiGoesByRate)
{
    GravaConfig("IND_ATIV", "0");
    // The two requests differ in quantity and in baseNfce alone, and neither may keep them apart.
    // Three packages of twelve at 0.5 each weigh 18.
    const QList<tNfeItens> vendas{{.codigo = 2, .cfop = 102, .quant = 1, .unitario = 20, .fator = 12, .baseNfce = 20},
                                  {.codigo = 2, .cfop = 102, .quant = 2, .unitario = 20, .fator = 12, .baseNfce = 40}};
    banco.ExecutaSQL("UPDATE estoque SET pesob = 0.5 WHERE codigo = 2");
    const ItensDaNota itens = IncorporaItens(banco, vendas, noEstado);
    ASSERT_EQ(itens.size(), 1);
    EXPECT_EQ(itens[0].calcIpi, "P");
    EXPECT_EQ(TotalizaItens(itens, false).pesoB, 18) << "three boxes of twelve";
}

TEST_F(ItensDeNota, ServicesAreLeftOutPackagesKeptAndAMissingPisTableStopsAll)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    const QString caixa = banco.escalar("UPDATE estcod SET obs = 'CX 12' WHERE un = 'CX' RETURNING ean").texto();
    // The service and the code without a product yield no row. The two requests for product 8 stay
    // separate because one is a box, and the loose one is given the unit UN although none was
    // stated.
    const QList<tNfeItens> pedidos{{.codigo = 16, .quant = 1},
                                   {.codigo = 8, .quant = 1, .unEmb = "CX", .eanEmb = caixa},
                                   {.codigo = 8, .quant = 3},
                                   {.codigo = 9999}};
    const ItensDaNota itens = IncorporaItens(banco, pedidos, noEstado);
    ASSERT_EQ(itens.size(), 2);
    EXPECT_EQ(itens[0].descricao + itens[0].unEmb + itens[1].unEmb, "GUARANA PRIMAVERA LATA 350ML CX 12CXUN");

    // One product without its PIS table fails the whole call, so no partial list of items comes
    // back.
    banco.ExecutaSQL("UPDATE estoque SET piscof = 0 WHERE codigo = 8");
    EXPECT_THAT(falhaDe([&] { IncorporaItens(banco, pedidos, noEstado); }),
                Contem("item \"8.GUARANA PRIMAVERA LATA 350ML\" e tente"));
}

TEST_F(ItensDeNota, TheTaxCodeDecidesWhichAmountsATypedItemKeeps)
{
    const PartesDaNota simples = noSimples(noEstado);
    banco.executaRoteiro("INSERT INTO fc_paramsimples VALUES (1, 2.5);"
                         "UPDATE estoque SET mrgsubst = 40, codanp = '320102001' WHERE codigo = 2;"
                         "INSERT INTO esticmsinteruf (codigo, uf, aliqicms, aliqfcp) VALUES (2, 'BA', 7, 2)");
    // The three figures are base, ICMS and substitution. Code 101 states the credit of 2,5% of the
    // Simples, and 202 charges the 7,2 of substitution while stating no ICMS of its own.
    const std::tuple<QString, PartesDaNota, QString> casos[] = {
        {"000", noEstado, "100|18|0"}, {"000", fora, "100|7|0"},   {"010", noEstado, "100|18|7,2"},
        {"040", noEstado, "0|0|0"},    {"060", noEstado, "0|0|0"}, {"090", noEstado, "100|18|7,2"},
        {"101", simples, "100|2,5|0"}, {"102", simples, "0|0|0"},  {"202", simples, "0|0|7,2"}};
    for (const auto& [cst, nota, esperado] : casos) {
        DigitacaoDeItem digitacao = digita(cst, {nota});
        // Recalculating must repeat what leaving the tax code worked out, without bringing back
        // amounts that the code does not allow.
        digitacao.recalcula();
        const ItemFaturado& linha = digitacao.item;
        EXPECT_EQ(CurrToStr(linha.baseIcms) + "|" + CurrToStr(linha.valorIcms()) + "|" + CurrToStr(linha.valorSt),
                  esperado)
            << cst.toStdString();
        EXPECT_EQ(digitacao.campos().stDestino, cst == "060");
    }
    DigitacaoDeItem comFcp = digita("020", {fora});
    comFcp.saiuDaBaseFcp();
    comFcp.entrouNaAliqFcp();
    comFcp.saiuDaAliqFcp();
    EXPECT_EQ(comFcp.item.valorFcp, 2);
}

TEST_F(ItensDeNota, AConfirmedItemGivesItsProductOnlyWhatWasChanged)
{
    DigitacaoDeItem nova = digita("020", {noEstado});
    nova.item.cfop = 5102;
    nova.item.reducBC = 50;
    nova.item.cstIpi = "53";
    // This save also creates the row in estout that the next script updates and that the query
    // below joins.
    nova.gravaNoProduto();

    // The product was classed anew since; the row is opened for its quantity.
    banco.executaRoteiro("UPDATE estoque SET codncm = '15091000' WHERE codigo = 2;"
                         "UPDATE estout SET icmreduc = 10, cfop_uf = 405 WHERE codigo = 2");
    // The invoice still carries the old NCM, the reduction of 50 and CFOP 5102. Changes are
    // measured against the item as it was opened, so a new quantity writes none of these over the
    // newer registry.
    DigitacaoDeItem gravada(banco, {.partes = noEstado, .item = nova.item});
    gravada.item.quant = 3;
    gravada.calculaSubtotal();
    gravada.recalcula();
    gravada.gravaNoProduto();
    const auto produto = [&] {
        return linhas(
            "SELECT codncm, o.icmreduc, o.cfop_uf, o.cstipi || o.calcipi FROM estoque e JOIN estout o USING (codigo) "
            "WHERE codigo = 2");
    };
    EXPECT_THAT(produto(), ElementsAre("15091000|10|405|53P"));
    // Only the typed NCM reaches the product. The reduction of 10 and the CFOP 405 set in the
    // meantime must outlast this save too.
    gravada.item.ncm = "15099000";
    gravada.gravaNoProduto();
    EXPECT_THAT(produto(), ElementsAre("15099000|10|405|53P"));
}

TEST_F(ItensDeNota, TheDialogProposesWhatTheCodeNeedsAndWritesBackOnlyWhatWasTyped)
{
    banco.executaRoteiro("INSERT INTO aliquota (codigo, valor, reducaobasecalculo) VALUES (90, 18, 33.33);"
                         "INSERT INTO estcfop (codigo, aliqicms, mvast) VALUES (2, 90, 40);"
                         "INSERT INTO esticmsinteruf (codigo, uf, mvast) VALUES (2, 'MG', 55);"
                         "INSERT INTO estout (codigo, aliqipi) VALUES (2, 5)");
    // Shows reduction and margin as the dialog fills them in before anything is typed. The tax
    // code decides whether each is offered, and the margin of the buyer's state, 55, comes before
    // the general 40.
    const auto proposta = [&](const QString& cst, const PartesDaNota& partes) {
        const ItemFaturado item = digita(cst, {partes}).item;
        return CurrToStr(item.reducBC) + "|" + CurrToStr(item.mvaSt);
    };
    EXPECT_EQ(proposta("000", empresa), "0|0");
    EXPECT_EQ(proposta("020", empresa), "33,33|0");
    EXPECT_EQ(proposta("070", empresa), "33,33|40");
    EXPECT_EQ(proposta("010", empresaEmMinas), "0|55");
    EXPECT_EQ(proposta("202", noSimples(empresa)), "0|40");
    EXPECT_EQ(proposta("090", empresa), "0|0");

    // Opened from a finished item, with no product chosen again. Changing to a code that uses
    // neither value must clear both.
    DigitacaoDeItem reaberta(banco, {.partes = empresa, .item = digita("070", {empresa}).item});
    reaberta.item.cst = "000";
    reaberta.saiuDoCst();
    EXPECT_EQ(CurrToStr(reaberta.item.reducBC) + "|" + CurrToStr(reaberta.item.mvaSt), "0|0");

    DigitacaoDeItem digitacao = digita("070", {empresa});
    digitacao.item.mvaSt = 30;
    digitacao.item.cst = "020";
    digitacao.saiuDoCst();
    digitacao.item.cst = "070";
    digitacao.saiuDoCst();
    EXPECT_EQ(digitacao.item.mvaSt, 40) << "the code before has no margin, and took the typed one with it";
    // Both 070 and 020 use a reduction, so a typed one outlives the change, unlike the margin
    // above.
    digitacao.item.reducBC = 20;
    digitacao.item.cst = "020";
    digitacao.saiuDoCst();
    EXPECT_EQ(digitacao.item.reducBC, 20);
    // The rate of 5% comes from the product and gives 5 on 100.
    digitacao.item.cstIpi = "50";
    digitacao.mudouSituacaoDoIpi();
    EXPECT_EQ(digitacao.item.valorIpi, 5);
    digitacao.gravaNoProduto();
    const auto gravado = [&] {
        return linhas("SELECT icmreduc, icmaliq, mvast, aliqipi FROM estout WHERE codigo = 2");
    };
    // Only the typed reduction of 20 is new. The rate and the margin were merely proposed, so they
    // stay at 0 and the rule goes on supplying them.
    EXPECT_THAT(gravado(), ElementsAre("20|0|0|5"));
    EXPECT_EQ(proposta("020", empresa), "20|0");

    // The exempt code and IPI 53 empty these fields by themselves. Writing those zeros back would
    // wipe the 20 and the 5 saved before.
    DigitacaoDeItem isenta = digita("040", {empresa});
    isenta.item.cstIpi = "53";
    isenta.mudouSituacaoDoIpi();
    isenta.recalcula();
    isenta.gravaNoProduto();
    EXPECT_THAT(gravado(), ElementsAre("20|0|0|5"));

    // What stands on the product record comes first: 15 wins over the 20 saved for it, and 25 over
    // the margin of its rule.
    banco.ExecutaSQL("UPDATE estoque SET icmreduc = 15, mrgsubst = 25 WHERE codigo = 2");
    EXPECT_EQ(proposta("070", empresa), "15|25");
}

TEST_F(ItensDeNota, UnderACouponsCfopTheTaxCodeBringsNoRate)
{
    // The referenced CFOP is given at the start and no other is typed, so leaving the CFOP field
    // has to work from it. Code 090 must then pass the check with an ICMS of 0.
    DigitacaoDeItem digitacao(banco, {.partes = empresa, .cfopReferenciado = 5929});
    digitacao.escolheProduto({.codigo = 2});
    digitacao.item.quant = 1;
    digitacao.calculaSubtotal();
    digitacao.saiuDoCfop();
    digitacao.item.cst = "090";
    digitacao.saiuDoCst();
    digitacao.item.cstIpi = "53";
    EXPECT_NO_THROW(digitacao.verificaCodigos());
    digitacao.recalcula();
    EXPECT_EQ(digitacao.item.valorIcms(), 0);
}

TEST_F(ItensDeNota, ARegisteredOperationGivesTheCfopOfItsLastMatchingRow)
{
    // Code 060 matches both rows and the last one wins, giving 5405. Code 010 matches only the
    // first, whose second CFOP serves a buyer outside the state. Code 000 matches neither and
    // takes the general pair of the operation.
    const tNfe_Operacoes venda{1, "VENDA", 5102, 6102, {{"10;60", "", 5403, 6403}, {"60", "500", 5405, 6404}}};
    EXPECT_EQ(digita("060", {.partes = noEstado, .operacao = venda}).item.cfop, 5405);
    EXPECT_EQ(digita("010", {.partes = fora, .operacao = venda}).item.cfop, 6403);
    EXPECT_EQ(digita("000", {.partes = fora, .operacao = venda}).item.cfop, 6102);
}

} // namespace

/*
 * Runs the product lookup and the product list against a store's database. A text goes either
 * through acha, which resolves it to one product as a till would, or through lista, which returns
 * the codes a search shows, in their order. Settings, session, clock, filter and rows stay changed
 * until the test ends, so most expectations depend on the statements above them and can't be
 * reordered freely.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "stock/ProdutosLidos.h"
#include "stock/TelasDeEstoque.h"
#include "support/TesteComLoja.h"

namespace {

// The barcode of product 1. The next one belongs to a box of twelve of product 8.
const QString eanDoCafe = "7899900000011";
const QString eanDaCaixa = "17899900000087";

class Pesquisa : public TesteComLoja {
protected:
    Pesquisa()
    {
        RegistraTela<TelaPesquisaProduto>([this](const auto&) {
            ++listasAbertas;
            return std::nullopt;
        });
    }

    // Turns "nothing found" into a default product, so tests can compare codigo with 0 instead of
    // unwrapping an optional.
    b_CheckCadEstoque acha(const PedidoDeProduto& pedido)
    {
        return est_PesquisaProduto(banco, pedido).value_or(b_CheckCadEstoque());
    }

    // Keeps the order of the rows and repeats a code that fills several rows, so a test can check
    // both.
    static QList<int> codigosDe(const PesquisaDeProdutos& pesquisa)
    {
        QList<int> codigos;
        for (int i = 0; i < pesquisa.tamanho(); ++i)
            codigos << pesquisa.linha(i)["codigo"].inteiro();
        return codigos;
    }

    // Builds a new search for each call, so no ordering is carried over. The filter in
    // MemoriaDaPesquisaAtual lives outside the object and still applies.
    QList<int> lista(const QString& texto, const PedidoDeProduto& pedido = {})
    {
        PesquisaDeProdutos pesquisa(banco, pedido);
        pesquisa.procura(texto);
        return codigosDe(pesquisa);
    }

    // Tells a text resolved directly from one that had to open the list, which a codigo of 0 alone
    // can't do.
    int listasAbertas = 0;
};

TEST_F(Pesquisa, APromotionWinsOverTheTablesOwnPriceWhichWinsOverItsRate)
{
    // Looks the product up under price table 4, which has no effect on the price until AtTabPreco
    // is on.
    const auto naTabela = [&](const QString& codigo) { return acha({.texto = codigo, .tabelaPreco = 4}); };
    EXPECT_EQ(naTabela("1").venda, 10);
    EXPECT_EQ(naTabela("11").venda, 6.49_rs);

    // The table now adds 10%: product 1 goes from 10 to 11. Product 11 leaves its promotion of
    // 6.49 for 8.80.
    GravaConfig({{"AtTabPreco", "TRUE"}, {"MODATACADO", "TRUE"}});
    EXPECT_EQ(naTabela("1").venda, 11);
    EXPECT_EQ(est_PegaPrecoTabela(banco, 1, 4), 11);
    EXPECT_EQ(naTabela("11").venda, 8.80_rs);
    // Gives product 1 a price of 10.50 in table 4, and 9 from the second to the ninth day ahead.
    // Today only the 10.50 counts, and it replaces the 11 that the rate gave.
    banco.ExecutaSQL("INSERT INTO at_preco VALUES (1, 4, 10.50, 9, current_date + 2, current_date + 9)");
    EXPECT_EQ(naTabela("1").venda, 10.50_rs);
    // Three days ahead falls inside that period, so the 9 wins over the 10.50. The standard price
    // stays 10, and the item is marked as a promotion that takes no item discount.
    AjustaRelogio(Agora().addDays(3));
    const b_CheckCadEstoque cafe = naTabela("1");
    EXPECT_EQ(std::tuple(cafe.venda, cafe.vendaPadrao, cafe.promocao, cafe.descItem), std::tuple(9, 10, true, false));

    // With descplano '0' the table's rate leaves the product alone.
    banco.ExecutaSQL("UPDATE estoque SET descplano = '0' WHERE codigo = 3");
    EXPECT_EQ(naTabela("3").venda, 30);
    // A negative rate is a discount, and it changes nothing until the two discount limits are set.
    // Then 12 less 10% gives 10.80.
    banco.ExecutaSQL("UPDATE at_planove SET descacresi = -10");
    EXPECT_EQ(naTabela("4").venda, 12);
    GravaConfig({{"pdvDescMaxVnd", "5"}, {"pdvDescMaxItem", "5"}});
    EXPECT_EQ(naTabela("4").venda, 10.80_rs);
}

TEST_F(Pesquisa, AStoreSellsAtItsOwnPriceAndOnlyItsOwnPromotions)
{
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, venda) VALUES (11, 1, 7.50), (11, 2, 9)");
    // Doubles each promotion. The join must still give one product at 6.49.
    banco.ExecutaSQL("INSERT INTO ipromoc SELECT * FROM ipromoc");
    EXPECT_EQ(acha({.texto = "11"}).venda, 6.49_rs);
    // With the promotions moved to store 2 and prices kept by store, store 1 sells at its own
    // 7.50, not at the 6.49 of the promotion nor at the 9 of store 2.
    banco.ExecutaSQL("UPDATE ipromoc SET codfil = 2");
    GravaConfig("CompraCustoPorFilial", "TRUE");
    EXPECT_EQ(acha({.texto = "11"}).venda, 7.50_rs);
}

TEST_F(Pesquisa, AQuantityAndAMarkGoBeforeTheCode)
{
    GravaConfig({{"pdvDescMaxVnd", "5"}, {"pdvDescMaxItem", "5"}, {"EstDescMaxItemSubgrupo", "TRUE"}});
    // A subgroup's limit of 3 comes back as -3, since a discount is negative here.
    banco.ExecutaSQL("UPDATE subgrupo SET descmaxitem = 3");
    const b_CheckCadEstoque cafe = acha({.texto = "3*" + eanDoCafe});
    EXPECT_EQ(std::tuple(cafe.codigo, cafe.quant, cafe.qtl, cafe.limDescItemSubgrupo()), std::tuple(1, 3, 100, -3));
    // A comma is a decimal mark. A point depends on the product: "1.000" is 1 for a weighed one
    // and 1000 for one sold by the piece. Setting qntint in the subgroup moves product 6 to the
    // second reading.
    EXPECT_EQ(acha({.texto = "0,5*6"}).quant, 0.5_rs);
    EXPECT_EQ(acha({.texto = "1.000*6"}).quant, 1) << "weighed";
    EXPECT_EQ(acha({.texto = "1.000*1"}).quant, 1000) << "sold by the piece";
    banco.ExecutaSQL("UPDATE subgrupo SET qntint = '1' WHERE codigo = (SELECT subgrupo FROM estoque WHERE codigo = 6)");
    EXPECT_EQ(acha({.texto = "1.000*6"}).quant, 1000);
    EXPECT_EQ(acha({.texto = "9"}).qtl, 30);
    // The mark stands between the quantity and the code, and is read only when comMarca is set.
    // Product 11 accepts A but not D.
    EXPECT_TRUE(acha({.texto = "2*D1", .comMarca = true}).marcaD);
    EXPECT_FALSE(acha({.texto = "D11", .comMarca = true}).marcaD);
    EXPECT_TRUE(acha({.texto = "A11", .comMarca = true}).marcaA);
    // Half of a product sold whole is refused with a message to the operator, and " 0" aborts.
    // Neither falls through to the list, as the count of 0 below confirms.
    EXPECT_EQ(acha({.texto = "0,5*1"}).codigo, 0);
    EXPECT_TRUE(operador.viu("Item de unidade inteiro."));
    EXPECT_THROW(acha({.texto = " 0"}), Abortado);
    EXPECT_EQ(listasAbertas, 0);

    // Each of these must open the list once, making six: an empty text, a mark without a code, a
    // name, an unknown code, a quote that must stay plain text, and a number too long for a 64-bit
    // integer.
    for (const char* texto : {"", "D", "arroz", "999999", "'; --", "99999999999999999999"})
        EXPECT_EQ(acha({.texto = texto, .comMarca = true}).codigo, 0);
    EXPECT_EQ(listasAbertas, 6);
    banco.ExecutaSQL("UPDATE estoque SET nome = 'A4 500F PAPEL' WHERE codigo = 5");
    // Without comMarca the A belongs to the text, so this is a name that begins with "A4" and not
    // product 4 with a mark.
    EXPECT_EQ(acha({.texto = "2*A4"}).codigo, 5) << "where nothing is sold";
}

TEST_F(Pesquisa, WhatATextFindsFollowsTheSettings)
{
    banco.ExecutaSQL("UPDATE estoque SET codaux2 = 'xyç-7' WHERE codigo = 5");
    const QString fabricante = linhas("SELECT nome FROM cliente WHERE codigo = 8").first();
    // Each case writes its setting and leaves it for those after it, so the order counts.
    // EcfCodificacaoItem must be back at 0 before codes and barcodes are both found again, and the
    // limit of one row has to come last. "c_fe" finds nothing because the underscore is an
    // ordinary character, while % stands for any text. Product 8 comes twice once its barcodes are
    // listed too.
    const struct {
        QString chave, valor, texto;
        QList<int> codigos;
    } casos[] = {
        {"EcfCodificacaoItem", "1", eanDoCafe, {}},
        {"EcfCodificacaoItem", "2", "12", {}},
        {"EcfCodificacaoItem", "0", "12", {12}},
        {"EstCodAux", "", "azeit", {2, 20}},
        {"EstCodAux", "", "%prata", {7}},
        {"EstCodAux", "", "c_fe", {}},
        {"EstCodAux", "", fabricante, {12, 1, 3}},
        {"EstCodAux", "TRUE", "XY", {5}},
        {"EstCodAux", "TRUE", "xyç", {5}},
        {"AtivaPesqRapidaConsModular", "TRUE", "azul  cafe%250", {1}},
        {"AtivaPesqRapidaConsModular", "TRUE", "7899900000172", {}},
        {"Est_exibeEanConAux", "TRUE", "guarana", {8, 8}},
        {"Est_exibeEanConAux", "TRUE", eanDaCaixa, {8}},
        {"Dav_EmbalagemProdAcab", "TRUE", "pao frances", {}},
        {"DatabasePacketRecords", "1", "azeit", {2}},
    };
    for (const auto& caso : casos) {
        GravaConfig(caso.chave, caso.valor);
        EXPECT_EQ(lista(caso.texto), caso.codigos) << qPrintable(caso.chave + " " + caso.texto);
    }
    // The limit of one row from the last case is still on. "azeit" finds 2 and 20, so getting 20
    // shows that the extra condition is applied before the limit. With soCodigo a barcode is not
    // accepted as a code.
    EXPECT_EQ(lista("panetone", {.inativos = true}), QList{17});
    EXPECT_EQ(lista("azeit", {.condicaoAuxiliar = Sql("e.codigo > $1", {2})}), QList{20});
    EXPECT_EQ(lista(eanDoCafe, {.soCodigo = true}), QList<int>());
}

TEST_F(Pesquisa, AccentsNeitherHideAProductNorListItLast)
{
    banco.ExecutaSQL("UPDATE estoque SET nome = 'ÁGUA BOA DE CÔCO' WHERE codigo = 5");
    banco.ExecutaSQL("UPDATE cliente SET nome = 'JOÃO & FILHOS' WHERE codigo = 8");
    // Sorted by raw character codes, Á would come after Z and product 5 would be last. It must be
    // first, among several names that begin with "agua".
    const QList<int> aguas = lista("agua");
    EXPECT_EQ(aguas.value(0), 5);
    EXPECT_GT(aguas.size(), 1);
    // The text with an underscore must find nothing, as the underscore is no wildcard. The others
    // find product 5 whichever side has the accents.
    for (const char* texto : {"Água bo", "%CÔCO", "agua%c_co", "agua%coco"})
        EXPECT_EQ(lista(texto), QString(texto).contains(u'_') ? QList<int>() : QList{5}) << texto;
    EXPECT_THAT(lista("joao"), testing::UnorderedElementsAre(1, 3, 12));

    PesquisaDeProdutos pesquisa(banco, {});
    pesquisa.procura("agua");
    // The first call sorts upwards, which is the order a search already has. Repeating it for the
    // same column turns the order round, so product 5 goes from first to last.
    pesquisa.ordenaPor("nome");
    EXPECT_EQ(codigosDe(pesquisa), aguas);
    pesquisa.ordenaPor("nome");
    EXPECT_EQ(codigosDe(pesquisa).last(), 5);
    banco.ExecutaSQL(
        "UPDATE subgrupo SET nome = 'ÁGUAS' WHERE codigo = (SELECT subgrupo FROM estoque WHERE codigo = 5)");
    pesquisa.procura("%");
    pesquisa.ordenaPor("nomesub");
    EXPECT_EQ(pesquisa.linha(0)["nomesub"].texto(), "ÁGUAS");

    GravaConfig("AtivaPesqRapidaConsModular", "TRUE");
    // In the quick search the words may come in another order than in the name.
    EXPECT_EQ(lista("coco água"), QList{5});
}

TEST_F(Pesquisa, TheFilterNarrowsEverySearchButThatOfSimilarProducts)
{
    using enum FiltroDeProdutos::Tipo;
    // Four products are enough to tell the filters apart. Product 18 has no stock and belongs to
    // another maker than 8, so most of the filters leave it out.
    banco.ExecutaSQL("DELETE FROM estoque WHERE codigo NOT IN (1, 3, 11, 18)");
    const std::pair<FiltroDeProdutos, QList<int>> casos[] = {
        {{.tipo = Grupo, .codigo = 1}, {1, 11, 18}},
        {{.tipo = Subgrupo, .codigo = 1, .saldoPositivo = true}, {1}},
        {{.tipo = FaixaDeValores, .valor1 = 8, .valor2 = 10}, {1, 11}},
        {{.fabricante = 8}, {1, 3}},
    };
    // The filter narrows a search by name, but a full code or barcode goes past it: 18 is found
    // under each of the four.
    for (const auto& [filtro, codigos] : casos) {
        MemoriaDaPesquisaAtual().filtro = filtro;
        EXPECT_EQ(lista("%"), codigos);
        for (const char* digitado : {"18", "7899900000189"})
            EXPECT_EQ(lista(digitado), QList{18}) << "what ran out is bought again";
    }

    // The last filter, maker 8, is still on. Product 18 is outside it, so finding it below shows
    // that the search for similar products ignores the filter.
    banco.ExecutaSQL("UPDATE estoque SET \"similar\" = 7 WHERE codigo IN (1, 18)");
    PesquisaDeProdutos pesquisa(banco, {});
    pesquisa.procura("C");
    // Product 3 has no group. The failed call must leave the list as it was, because its first row
    // is used next.
    EXPECT_THAT(falhaDe([&] { pesquisa.procuraSimilares(pesquisa.linha(1)); }), Contem("não tem produtos similares"));
    pesquisa.procuraSimilares(pesquisa.linha(0));
    EXPECT_EQ(codigosDe(pesquisa), (QList{1, 18}));

    GravaConfig("EstCodAux", "TRUE");
    // All four names now begin with "350", and 18 alone has a reference that does. Products 1 and
    // 3 come by name, 11 is held back by the filter, and 18 comes in by its reference.
    banco.ExecutaSQL("UPDATE estoque SET nome = '350 ' || nome, codaux1 = CASE codigo WHEN 18 THEN '3500' END");
    EXPECT_EQ(lista("350"), (QList{1, 3, 18})) << "digits may begin a name, but also a reference";
}

TEST_F(Pesquisa, AColumnOrdersAllThatWasFoundBeforeTheLimitCutsIt)
{
    GravaConfig("DatabasePacketRecords", "150");
    PesquisaDeProdutos pesquisa(banco, {});
    pesquisa.procura("%");
    EXPECT_EQ(pesquisa.contagem(), " Listado primeiros 150 Registro(s).");
    // The 150th row is 151 because one of the lower codes isn't listed. The second call sorts
    // downwards and gives 200, which was not among the rows shown before, so the sort must cover
    // all that was found and not just the rows on screen.
    pesquisa.ordenaPor("codigo");
    EXPECT_EQ(pesquisa.linha(149)["codigo"].inteiro(), 151);
    pesquisa.ordenaPor("codigo");
    EXPECT_EQ(pesquisa.linha(0)["codigo"].inteiro(), 200);
}

TEST_F(Pesquisa, AGridBarcodeGivesItsSizeColourAndBalance)
{
    // Each pair is a starting position, counted from 1, and a length. In 200001000203 the first
    // digit is the prefix 2, positions 2 to 7 hold product 000010, 8 to 10 colour 002, and 11 and
    // 12 size 03.
    GravaConfig({{"Est_GradeCor", "TRUE"},
                 {"Grd_CodInicial", "2"},
                 {"Grd_Item1", "2"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "11"},
                 {"Grd_Grade2", "2"},
                 {"Grd_Cor1", "8"},
                 {"Grd_Cor2", "3"}});
    // The last digit is dropped from the comparison. Size 100 doesn't fit in two digits, so no
    // barcode is made, and a barcode without the prefix 2 isn't read as a grid one.
    EXPECT_EQ(est_MontaCodBarGradeCor({10, 3, 2}).chopped(1), "200001000203");
    EXPECT_EQ(est_MontaCodBarGradeCor({10, 100, 2}), "");
    EXPECT_EQ(est_DecodificaCodBarGradeCor(eanDoCafe).codigo, 0);

    const b_CheckCadEstoque camiseta = acha({.texto = est_MontaCodBarGradeCor({10, 3, 2})});
    EXPECT_EQ(std::tuple(camiseta.codigo, camiseta.descGrade, camiseta.descCor, camiseta.qtl),
              std::tuple(10, "G", "PRETO", 5));
    // Size 0 means no size, and the colour is still read. The bare code below gives the balance of
    // the whole product, 30, instead of the 5 of one size and colour.
    EXPECT_EQ(acha({.texto = est_MontaCodBarGradeCor({10, 0, 1})}).descCor, "BRANCO");
    EXPECT_EQ(acha({.texto = "10"}).qtl, 30);
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, est_MontaCodBarGradeCor({10, 3, 2})), 10);

    const QString doFornecedor = est_MontaCodBarGradeCor({10, 2, 1}),
                  semProduto = est_MontaCodBarGradeCor({9999, 2, 1});
    // Both barcodes also read as grid ones, the first for product 10 and the second for a product
    // that doesn't exist. The registered barcode must win, even when it was stored with an extra
    // zero, and the lookup of many at once must agree with the single one.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (5, '0' || $1::text), (6, $2)",
                     {doFornecedor, semProduto});
    for (const auto& [lido, produto] : {std::pair(doFornecedor, 5), {semProduto, 6}}) {
        EXPECT_EQ(acha({.texto = lido}).codigo, produto);
        EXPECT_EQ(est_ProdutosLidos(banco, {lido}).value(lido).codigo, produto);
    }

    GravaConfig("EstEmbalagemPorItem", "TRUE");
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator) VALUES (10, '17899900000100', 'CX', 12)");
    // Takes the first package offered. A grid barcode names a single piece, so it must not reach
    // this screen, while the bare code does.
    RegistraTela<TelaEscolheEmbalagem>([](const auto&) { return 0; });
    const auto unidade = [&](const QString& texto) {
        return acha({.texto = texto, .embalagem = EscolhaDeEmbalagem::Todas}).un;
    };
    EXPECT_EQ(unidade(est_MontaCodBarGradeCor({10, 3, 2})), "UN") << "one T-shirt, not a box";
    EXPECT_EQ(unidade("10"), "CX");
}

TEST_F(Pesquisa, APackageIsSoldAtItsOwnPrice)
{
    GravaConfig({{"EstEmbalagemPorItem", "TRUE"}, {"AtTabPreco", "TRUE"}});
    // Table 4 adds 10%: a can of 4 costs 4.40, and a box of twelve at 43.20 costs 47.52.
    const auto resumo = [&](const QString& texto, EscolhaDeEmbalagem embalagem) {
        const auto p = acha({.texto = texto, .tabelaPreco = 4, .embalagem = embalagem});
        return std::tuple(p.venda, p.vendaPadrao, p.fatorEan, p.un);
    };
    // Stays at 0 as long as the package screen isn't opened, which tells a package known from its
    // barcode from one the operator chose.
    qsizetype oferecidas = 0;
    RegistraTela<TelaEscolheEmbalagem>([&](const TelaEscolheEmbalagem& tela) {
        oferecidas = tela.embalagens.size();
        return 0;
    });
    // A package with a factor of 0 can't be sold and must not be offered. The count of 1 further
    // down depends on this row.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator) VALUES (8, '1', 'FD', 0)");

    using enum EscolhaDeEmbalagem;
    EXPECT_EQ(acha({.texto = eanDaCaixa}).nome, "GUARANA PRIMAVERA LATA 350ML (CX/12)");
    EXPECT_EQ(resumo(eanDaCaixa, Nenhuma), std::tuple(47.52_rs, 43.20_rs, 12, "UN"));
    EXPECT_EQ(resumo(eanDaCaixa, Todas), std::tuple(47.52_rs, 43.20_rs, 12, "CX"));
    EXPECT_EQ(resumo("8", SoAcabados), std::tuple(4.40_rs, 4, 1, "UN"));
    banco.ExecutaSQL("UPDATE estoque SET tipo = '04' WHERE codigo = 8");
    EXPECT_EQ(resumo(eanDaCaixa, Todas), std::tuple(47.52_rs, 43.20_rs, 12, "CX")) << "a maker's own";
    banco.ExecutaSQL("UPDATE estoque SET tipo = '00' WHERE codigo = 8");
    EXPECT_EQ(oferecidas, 0);
    EXPECT_EQ(resumo("7899900000080", Todas), std::tuple(4.40_rs, 4, 1, "UN")) << "a can is a can";
    EXPECT_EQ(oferecidas, 0);
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (8, '8')"); // As goods that are weighed have.
    // Typing the code leaves the package open, even though a barcode equal to the code exists, so
    // the screen appears. A package chosen there also takes the table's price as its standard one.
    EXPECT_EQ(resumo("8", Todas), std::tuple(47.52_rs, 47.52_rs, 12, "CX"));
    EXPECT_EQ(oferecidas, 1);

    // The list now returns the row of the box, and its barcode already settles the package.
    // Choosing it must not open the package screen as well.
    RegistraTela<TelaPesquisaProduto>([&](const auto&) { return LinhaDoProduto(banco, {8, eanDaCaixa}, 4); });
    oferecidas = 0;
    EXPECT_EQ(resumo("", Todas), std::tuple(47.52_rs, 43.20_rs, 12, "CX")) << "chosen in the list";
    EXPECT_EQ(oferecidas, 0);
    // Puts back a list that chooses nothing. Otherwise the box switched off below would still be
    // found through it.
    RegistraTela<TelaPesquisaProduto>([](const auto&) { return std::nullopt; });

    banco.ExecutaSQL("UPDATE estcod SET emb_inativarcaixa = '1' WHERE ean = $1", {eanDaCaixa});
    EXPECT_EQ(acha({.texto = eanDaCaixa}).codigo, 0) << "a box switched off is not sold as one unit";
    SessaoAtual().naRetaguarda = true;
    EXPECT_EQ(acha({.texto = eanDaCaixa}).codigo, 8) << "only the till goes without it";
    SessaoAtual().naRetaguarda = false;

    // Packages linked to no product group or to the product's own are offered. With emblink 'P'
    // these are the first two, and the one for 'Q' is left out.
    banco.ExecutaSQL("INSERT INTO embalagem VALUES (1, 'SACO', 12, 2, 1, ''), (2, 'A', 12, 0, 1, 'P'), "
                     "(3, 'B', 12, 0, 1, 'Q')");
    banco.ExecutaSQL("UPDATE estoque SET emblink = 'P' WHERE codigo = 14");
    EXPECT_EQ(resumo("14", SoAcabados), std::tuple(40.18_rs, 36.80_rs, 1, "KG"));
    EXPECT_EQ(oferecidas, 2);
}

TEST_F(Pesquisa, AProductIsTakenDirectlyByCodeOrBarcode)
{
    // The code wins over the barcode: 30 is the balance of product 9, while the barcode belongs to
    // product 1 with 100.
    EXPECT_EQ(est_PegaProduto(banco, {.codBarras = eanDoCafe, .codigo = 9})->quantL, 30);
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, " " + eanDaCaixa), 8);
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (4, '0049000028904')");
    EXPECT_EQ(acha({.texto = "2*049000028904"}).codigo, 4) << "scanners leave zeros out";
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, "049000028904"), 4);
    // An eight-digit barcode may be read with zeros in front. When the number is stored both long
    // and short, the long one is taken, so 7 wins over 9.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (6, '78938816'), (7, '0000078938823'), (9, '78938823')");
    EXPECT_EQ(acha({.texto = "0000078938816"}).codigo, 6) << "the bars of its label";
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, "000078938823"), 7) << "a long one comes first";
    // The reverse also has to work: what is stored may have lost its zeros or gained some, and any
    // of these readings must reach it.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (11, '76174123456'), (12, '00000078938830')");
    for (const char* lido : {"076174123456", "0076174123456", "76174123456"})
        EXPECT_EQ(acha({.texto = lido}).codigo, 11) << "a spreadsheet took its zero";
    EXPECT_EQ(acha({.texto = "78938830"}).codigo, 12) << "as an invoice wrote it";
    // An unknown barcode gives 0 and a message with the text in capitals, not an exception.
    EXPECT_EQ(est_LocalizaPorCodBarras(banco, "x1"), 0);
    EXPECT_TRUE(operador.viu("Não há mercadoria registrada com o código 'X1'."));
    EXPECT_EQ(ProdutoDaLinha(*LinhaDoProduto(banco, {1, eanDoCafe})).codigoImpressao, eanDoCafe);
    EXPECT_FALSE(LinhaDoProduto(banco, {999}));
}

TEST_F(Pesquisa, AnAccountThatTheChartHasForTwoGroupsOfCfopsEndsNoSearch)
{
    // The account code occurs twice, so a join on the code alone doubles the product. Both the
    // lookup and the list must still give it once.
    banco.executaRoteiro("INSERT INTO fisco_planocontacontabil (codigo, nome, operacaoref) "
                         "VALUES (3101, 'VENDAS', '01'), (3101, 'VENDAS', '02');"
                         "UPDATE estoque SET planocontasaida = 3101, planocontaent = 3101 WHERE codigo = 1");
    EXPECT_EQ(acha({.texto = eanDoCafe}).codigo, 1);
    EXPECT_EQ(lista("caf"), QList{1});
}

TEST_F(Pesquisa, AQuantityMustBeAMultiple)
{
    // While the setting is off, any quantity passes: 14 is no multiple of 6.
    EXPECT_TRUE(est_ValidaQuantMultipla({.multiplo = 6, .quant = 14}));
    GravaConfig("Est_FatorMultiplo", "TRUE");
    EXPECT_TRUE(est_ValidaQuantMultipla({.multiplo = 0.5_rs, .quant = 1.5_rs}));
    // Three boxes would be enough for 14, and that is within the first ten lines, so no eleventh
    // is added.
    EXPECT_THAT(falhaDe([] { est_ValidaQuantMultipla({.multiplo = 6, .quant = 14, .avisa = true}); }),
                testing::AllOf(Contem("    8  x  6  =  Qtd.:  48\n    --\n    9  x"), testing::Not(Contem("  11  x"))));
    // 23.5 / 2.32 is 10.1, so a line for 11 boxes follows the first ten. A return counts by its
    // size: 100 / 2.32 is 43.1, which gives 44 boxes.
    for (const auto& [quant, caixas] :
         {std::pair(23.5_rs, "11  x  2,320  =  Qtd.:  25,520"), {-100, "44  x  2,320  =  Qtd.:  102,080"}}) {
        EXPECT_THAT(falhaDe([&] { est_ValidaQuantMultipla({.multiplo = 2.32_rs, .quant = quant, .avisa = true}); }),
                    Contem("    10  x  2,320  =  Qtd.:  23,200\n    " + QString(caixas)));
    }
}

} // namespace

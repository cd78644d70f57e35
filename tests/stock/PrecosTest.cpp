/*
 * Checks what is written when a price, a cost or another field of a product changes: the previous
 * value, the log, the stores' own rows, the check code, the packages and the similar products.
 * Each test calls the update functions and reads the tables back, since one call may write to
 * several of them. Which store and user a change belongs to comes from the session, so tests
 * switch those to act as another.
 */
#include "stock/Precos.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "stock/Arquivamento.h"
#include "stock/Estoque.h"
#include "support/TesteComLoja.h"

namespace {

using Precos = TesteComLoja;

TEST_F(Precos, ANewPriceKeepsTheOldOneAndCarriesToQuantityPrices)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    banco.ExecutaSQL("INSERT INTO est_precoporquant VALUES (12, 24, 2.20, 0)");
    // A price of 0 is ignored. Had it been stored, ultVenda would be 0 instead of 3, and the log
    // would have two more steps for VENDA.
    est_AtualizaPrecoVenda(banco, {.codigo = 12, .venda = 0});
    est_AtualizaPrecoVenda(banco, {.codigo = 12, .venda = 10});
    est_AtualizaCusto(banco, 12, 6);
    est_GravaLogCad(banco, {12, "ESTOQUE", "fatorc", "1", "6"});

    const tEstoque agua = CarregaEstoque(banco, 12);
    EXPECT_EQ(std::tuple(agua.venda, agua.ultVenda, agua.custo, agua.custoAnt), std::tuple(10, 3, 6, 1.88_rs));
    EXPECT_EQ(std::tuple(agua.descGrupo, agua.fabricante.codigo, agua.pisCof.codigo), std::tuple("BEBIDAS", 8, 4));
    // The rows already there follow the new price of 10, to 9 and 8. The one inserted above has 0
    // in its last column and keeps its 2.20.
    EXPECT_EQ(linhas("SELECT valor FROM est_precoporquant ORDER BY quant"), (QStringList{"9", "8", "2.2"}));
    EXPECT_EQ(linhas("SELECT campo, vant, vatu FROM logcad WHERE tabela = 'ESTOQUE' ORDER BY id"),
              (QStringList{"VENDA|3,00|10,00", "USRULTVND|0|2", "CUSTO|1,88|6,00", "fatorc|1|6"}));
    EXPECT_THAT(falhaDe([&] { CarregaEstoque(banco, 999); }), Contem("cód. 999 não encontrado"));
}

TEST_F(Precos, AStoresOwnRowFollowsOnlyWhatChanged)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, venda, custo) VALUES (1, 1, 12, 7)");
    // Only the price is given, so the store's cost of 7 must survive and not be overwritten by the
    // product's general one.
    est_AtualizaPrecoVenda(banco, {.codigo = 1, .venda = 13});
    const tEstoque cafe = CarregaEstoque(banco, 1);
    EXPECT_EQ(std::tuple(cafe.venda, cafe.custo), std::tuple(13, 7));
}

TEST_F(Precos, OtherStoresKeepTheirPriceAndCostAndEachItsOwnPreviousOne)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    // Reads the product as the given store sees it, joined as price, previous price, cost,
    // previous cost, lucro and fatorc.
    const auto naFilial = [&](int filial) {
        return linhas(Sql("SELECT venda, ultvenda, custo, custoant, lucro, fatorc FROM function_estoque_auxiliar($1) "
                          "WHERE codigo = 1",
                          {filial}))[0];
    };
    est_AtualizaPrecoVenda(banco, {.codigo = 1, .venda = 12});
    est_AtualizaCampos(banco, {1}, {{"lucro", 70}, {"fatorc", 6}});
    est_AtualizaCusto(banco, 1, 7);
    // Store 2 sees neither the new price nor the new cost of store 1, but lucro and fatorc reach
    // it.
    EXPECT_EQ(naFilial(2), "10|0|6.25|0|70|6");

    // From here the changes are those of store 2. Its previous values must be its own 10 and 6.25,
    // not the 12 and 7 of store 1, and its lucro of 50 must not reach store 1.
    SessaoAtual().filial.codigo = 2;
    est_AtualizaPrecoVenda(banco, {.codigo = 1, .venda = 12});
    est_AtualizaCusto(banco, 1, 8);
    est_AtualizaCampos(banco, {1}, {{"lucro", 50}});
    EXPECT_EQ(naFilial(1), "12|10|7|6.25|70|6");
    EXPECT_EQ(naFilial(2), "12|10|8|6.25|50|6");
}

TEST_F(Precos, AStoreWithoutAPriceOrACostTakesTheFirstThatAnotherGives)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL'), (3, 'DEPOSITO');"
                         "UPDATE estoque SET venda = 0, custo = 0, custoant = 0 WHERE codigo = 1;"
                         "INSERT INTO estoque_aux (codigo, codfil, venda, custo) VALUES (1, 3, 50, 32)");
    const auto nasLojas = [&] {
        return linhas("SELECT codfil, venda, custo FROM estoque_aux WHERE codigo = 1 ORDER BY codfil");
    };
    // Store 2 has no price or cost and takes the first one given, while store 3 keeps its own.
    est_AtualizaPrecoVenda(banco, {.codigo = 1, .venda = 48});
    est_AtualizaCusto(banco, 1, 30);
    EXPECT_EQ(nasLojas(), (QStringList{"1|48|30", "2|48|30", "3|50|32"}));
    // Returning the cost undoes it wherever this update had put it, so stores 1 and 2 go back to
    // 0.
    est_DevolveCustos(banco, {{1, 30}});
    EXPECT_EQ(nasLojas(), (QStringList{"1|48|0", "2|48|0", "3|50|32"}));

    // The 30 fills stores 1 and 2, and the 32 changes store 1 alone. Returning 32 takes store 1
    // back to 30 and must not touch store 3, whose equal cost came from elsewhere.
    for (const Currency custo : {30, 32})
        est_AtualizaCusto(banco, 1, custo);
    est_DevolveCustos(banco, {{1, 32}});
    EXPECT_EQ(nasLojas(), (QStringList{"1|48|30", "2|48|30", "3|50|32"})) << "the third had it before";
}

TEST_F(Precos, ANewPriceOrTaxRenewsTheCheckCode)
{
    // Builds the code again from the name, the ICMS situation, the price and the rate, so a change
    // that forgets to renew the stored one fails here.
    const auto confere = [&](const QString& icmsSai, Currency aliquota) {
        const tEstoque cafe = CarregaEstoque(banco, 1);
        EXPECT_EQ(linhas("SELECT assinatura FROM estoque WHERE codigo = 1")[0],
                  est_GeraAssinatura({1, cafe.nome, icmsSai, 12.5_rs, aliquota}));
    };
    est_AtualizaPrecoVenda(banco, {.codigo = 1, .venda = 12.5_rs});
    confere("T", 18);
    // The 2 written to aliquota refers to a rate and isn't one itself: the code must be built with
    // the 12% it stands for.
    est_AtualizaCampos(banco, {1}, {{"icms_sai", "F"}, {"aliquota", 2}});
    confere("F", 12);
}

TEST_F(Precos, APackagesUnitPriceBecomesWholeCents)
{
    // For product 1 at 10, 3.3333% more is 10.3333 a unit. Rounded to 10.33, that makes the
    // difference 3.3. The 5% gives 10.50 and needs no change. For product 2 whole cents would turn
    // 0.0149 into 0.01, so the -25.5 stays.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator, difvenda) "
                     "VALUES (1, 'A', 'CX', 6, 3.3333), (1, 'B', 'FD', 0, 5), (2, 'C', 'CX', 500, -25.5)");
    // A price of 0 gives nothing to calculate from, and must leave the differences as they are.
    est_AtualizaDifVendaEmbalagens(banco, 1, 0);
    est_AtualizaDifVendaEmbalagens(banco, 1, 10);
    est_AtualizaDifVendaEmbalagens(banco, 2, 0.02_rs);
    EXPECT_EQ(linhas("SELECT difvenda FROM estcod WHERE un <> '' AND length(ean) = 1 ORDER BY ean"),
              (QStringList{"3.3", "5", "-25.5"}))
        << "a screw in a box of 500 costs 0,0149";
}

TEST_F(Precos, OnlyProductsOfARealGroupShareAPrice)
{
    banco.ExecutaSQL("UPDATE estoque SET \"similar\" = CASE WHEN codigo <= 3 THEN 7 ELSE 0 END");
    // Products with 0 share no group, although the value is the same in all of them.
    EXPECT_EQ(est_ContaSimilares(banco, 4), 0);
    est_AtualizaPrecoSimilares(banco, AcaoNosSimilares::Atualiza, {.codigo = 4, .venda = 777});
    // Only the others in the group are changed. Product 1 itself keeps its price, so the caller
    // has to update it separately.
    est_AtualizaPrecoSimilares(banco, AcaoNosSimilares::Atualiza, {.codigo = 1, .venda = 777});
    EXPECT_EQ(linhas("SELECT codigo FROM estoque WHERE venda = 777 ORDER BY 1"), (QStringList{"2", "3"}));
}

TEST_F(Precos, TheArchiveKeepsOneValueForEachUserButOneForEachField)
{
    // User 2 goes through twice to show that a repeat replaces the earlier row. 'V' ends with one
    // row for each user, while the field lucro keeps a single row with the last value, 20.
    for (const int usuario : {1, 2, 2}) {
        entraComo(usuario);
        est_ArquivaProcesso(banco, {.codigo = 1, .flagOp = "V", .valor = usuario});
        est_ArquivaCampo(banco, 1, {"lucro", usuario * 10});
        est_GravaEstOut(banco, 1, {{"rendprod", usuario}});
    }
    EXPECT_EQ(linhas("SELECT flagop, coduser, coalesce(valorcampo, '-') FROM estarq ORDER BY 1, 2"),
              (QStringList{"O|2|20", "V|1|-", "V|2|-"}));
    EXPECT_EQ(linhas("SELECT rendprod FROM estout WHERE codigo = 1"), QStringList{"2"});
    EXPECT_THAT(falhaDe([&] { est_ArquivaProcesso(banco, {.codigo = 1, .flagOp = "V"}); }),
                Contem("Valor não informado"));
}

} // namespace

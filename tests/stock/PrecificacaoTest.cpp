/*
 * Checks how a product's cost is worked out from its last purchase and how prices are formed from
 * that cost. The purchase tests change the rows the fixture inserts and calculate again through
 * azeite, while the price tests hand the figures straight to Calcula. Results stay in the one
 * calculo object, so they must be read before the next calculation replaces them.
 */
#include "stock/Precificacao.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "stock/Precos.h"
#include "support/TesteComLoja.h"

namespace {

class Precificacao : public TesteComLoja {
protected:
    /// Ten boxes of twelve olive oils at 24,00, 5% off, beside 120 coffees at 3,00, with 60,00 of freight.
    Precificacao()
    {
        SessaoAtual().filial.enquadFisco = 3;
        // One olive oil costs 24 less 5% over 12, or 1.90. Half of the 60 of freight falls on its
        // 120 units, adding 0.25 for a cost of 2.15. The third line has no quantity, so its 99
        // must not count as the dearest.
        banco.executaRoteiro(R"(
            INSERT INTO compra (codigo, refcia, fornec, posicao, valor, fretec, ratfretec, codfil)
            VALUES (901, '55-000012345', 7, 'F', 600, 60, 'Q', 1);
            INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, desconto, basecalc, icms)
            VALUES (901, 1, 2, 10, 12, 24, 5, 228, 12), (901, 2, 1, 120, 1, 3, 0, 0, 0), (901, 3, 2, 0, 1, 99, 0, 0, 0))");
    }

    // Calculates again on each call, so changed rows and settings take effect. The reference
    // points into calculo and shows the next result after another call.
    const tCompra& azeite()
    {
        calculo.CalculaPorUltimaCompra(2);
        return calculo.PegaCompra();
    }

    tPrecificacao calculo{banco};
};

TEST_F(Precificacao, CreditsComeOffTheCostAsTheRegimeAllows)
{
    GravaConfig("CompraDeduzCreditoPrecific", "TRUE");
    // The ICMS credit is 12% of 228, or 27.36, which is 0.23 a unit. Regime 2 takes only that off,
    // regime 3 takes about 0.20 more, and regime 1 takes nothing.
    for (const auto& [regime, liquido] : {std::pair{3, 1.72_rs}, {2, 1.92_rs}, {1, 2.15_rs}}) {
        SessaoAtual().filial.enquadFisco = regime;
        const tCompra& compra = azeite();
        EXPECT_EQ(std::tuple(compra.numero, compra.custo, compra.custoLiquido), std::tuple(12345, 2.15_rs, liquido));
    }
    SessaoAtual().filial.enquadFisco = 2;
    // The deferred value equals the whole ICMS of 27.36, so no credit is left to take off.
    banco.executaRoteiro("UPDATE icompra SET cst = '051', valordiferimento = 27.36");
    EXPECT_EQ(azeite().custoLiquido, 2.15_rs) << "all of it was deferred";
}

TEST_F(Precificacao, FreightAndExpensesAreSharedAsThePurchaseSays)
{
    // Each change adds to those before it. By quantity the oil bears 120 of 240 units, by value
    // 240 of 600. Without its weight the share by weight falls back to value; with it, 360 of 480
    // gives 45. The other costs of 10 go by value and add 4, or nothing when the purchase has no
    // value. A factor of 0 counts as 1, so 30 of 150 gives 12.
    const std::pair<const char*, Currency> casos[] = {
        {"SELECT 1", 30},
        {"UPDATE compra SET ratfretec = 'V'", 24},
        {"UPDATE compra SET ratfretec = 'P'; UPDATE estoque SET pesob = 1 WHERE codigo = 1", 24},
        {"UPDATE estoque SET pesob = 3 WHERE codigo = 2", 45},
        {"UPDATE compra SET outroscustos = 10", 49},
        {"UPDATE compra SET valor = 0", 45},
        {"UPDATE icompra SET fator = 0 WHERE codprod = 2", 12},
    };
    for (const auto& [mudanca, outros] : casos) {
        banco.executaRoteiro(mudanca);
        EXPECT_EQ(azeite().outros, outros) << mudanca;
    }
}

TEST_F(Precificacao, TheDearestLineOfTheLastPaidPurchaseCounts)
{
    // Only 902 qualifies: 903 differs in pagto and 904 in posicao. Its second line costs 8 + 1 + 2
    // + 3 + 4 of ST + 5 - 6 = 17 for two units, so 8.50 beats the 5 of the first line.
    banco.executaRoteiro(R"(
        INSERT INTO compra (codigo, refcia, posicao, pagto, codfil)
        VALUES (902, '55-000000002', 'F', 'V', 2), (903, '55-000000003', 'F', 'B', 1), (904, '55-000000004', 'C', 'V', 1);
        INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario) SELECT c, 1, 2, 1, 1, 5 FROM generate_series(902, 904) c;
        INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, seguro, frete, vipi, basest, aliqst, valorfcp,
                             valor_icmsdeson)
        VALUES (902, 2, 2, 2, 0, 4, 1, 2, 3, 40, 10, 5, 6))");
    EXPECT_EQ(std::tuple(azeite().numero, azeite().custo), std::tuple(2, 8.5_rs));
    // Purchase 902 belongs to store 2, so with costs kept by store the lookup goes back to 901.
    GravaConfig("CompraCustoPorFilial", "TRUE");
    EXPECT_EQ(azeite().numero, 12345);
    GravaConfig("CompraCustoPorFilial", "FALSE");
    banco.ExecutaSQL("UPDATE compra SET dtentrada = CASE codigo WHEN 901 THEN date '2026-03-25' ELSE '2026-03-05' END");
    EXPECT_EQ(azeite().numero, 12345) << "the other was typed later";

    EXPECT_THAT(falhaDe([&] { calculo.CalculaPorUltimaCompra(999); }), Contem("código 999 não encontrado"));
    // A product never bought must clear the purchase left by the earlier calculation, and still
    // get a suggested price.
    calculo.CalculaPorUltimaCompra(3);
    EXPECT_EQ(std::tuple(calculo.PegaCompra().numero, calculo.PegaPrecoSugerido().preco), std::tuple(0, 30));
}

TEST_F(Precificacao, OfACostBelowTenCentsHundredthsOfACentCount)
{
    // Without freight and discount, the cost is simply the price of a thousand divided by 1000.
    banco.executaRoteiro("UPDATE compra SET fretec = 0; UPDATE estoque SET lucro = 100 WHERE codigo = 2;"
                         "UPDATE icompra SET quant = 1, fator = 1000, desconto = 0 WHERE seq = 1");
    // Below ten cents four decimals are kept, and from there on two: 0.1149 becomes 0.11. The
    // limit is checked after rounding, so 0.09996 is 0.10. The text shows two decimals for whole
    // cents and four otherwise.
    const std::tuple<const char*, Currency, const char*> casos[] = {
        {"14.90", 0.0149_rs, "0,0149"}, {"50", 0.05_rs, "0,05"},    {"99.96", 0.1_rs, "0,10"},
        {"99.94", 0.0999_rs, "0,0999"}, {"114.9", 0.11_rs, "0,11"}, {"4", 0.004_rs, "0,0040"},
    };
    for (const auto& [milheiro, custo, texto] : casos) {
        banco.executaRoteiro(QString("UPDATE icompra SET unitario = %1 WHERE seq = 1").arg(milheiro));
        EXPECT_EQ(azeite().custo, custo) << milheiro;
        EXPECT_EQ(est_TextoDoCusto(custo), texto);
    }
    // With 18% of expense the minimum is 0.0149 / 0.82 = 0.0182, and a margin of 60% on it gives
    // 0.0291, shown as 0.03.
    for (const auto& [despesa, margem, minimo] : {std::tuple(0, 100, 0.0149_rs), {18, 60, 0.0182_rs}}) {
        calculo.Calcula({.custo = 0.0149_rs, .despesaOp = despesa, .margem = margem});
        EXPECT_EQ(RoundToCurr(2, calculo.PegaPrecoSugerido().preco), 0.03_rs) << margem;
        EXPECT_EQ(calculo.PegaPrecoMinimo().preco, minimo) << "one cent would be a loss";
    }
}

TEST_F(Precificacao, PricesCoverTheExpenseAndTheTaxes)
{
    FormacaoDePreco formacao{
        .custo = 10, .despesaOp = 10, .icms = 18, .pis = 1.65_rs, .cofins = 7.6_rs, .margem = 50, .venda = 20};
    const auto precos = [&] {
        calculo.Calcula(formacao);
        return std::tuple(calculo.PegaPrecoMinimo().preco, calculo.PegaPrecoSugerido().preco,
                          calculo.PegaPrecoAtual().markup);
    };
    // The expense is a share of the price: 10 / 0.90 = 11.11, and half as much again is 16.6667,
    // taken from the unrounded minimum. At 20, what is left after the expense is 18, or 80% over
    // the cost.
    EXPECT_EQ(precos(), std::tuple(11.11_rs, 16.6667_rs, 80));
    EXPECT_EQ(calculo.PegaPrecoSugerido().lucroSobrePreco, 29.9999_rs);
    GravaConfig("CompraFormarPrecoVendaComImpostos", "TRUE");
    // The taxes join the expense for 37.25%: 10 / 0.6275 = 15.94. At 20 only 12.55 is left, 25.5%
    // over the cost.
    EXPECT_EQ(precos(), std::tuple(15.94_rs, 23.9044_rs, 25.5_rs));
    // Expense and taxes now take exactly 100%, so no price can cover the cost. The result must be
    // 0 and not a division by zero.
    formacao.despesaOp = 72.75_rs;
    EXPECT_EQ(precos(), std::tuple(0, 0, -100));
}

TEST_F(Precificacao, TheSuggestedPriceEndsInTheShopsDigit)
{
    GravaConfig("Compra_PrecificArredondamento", "TRUE");
    // The table maps the last digit of a price to the one it should end in. A digit without a row
    // becomes 0, so 12.37 goes down to 12.30, while 12.29 moves on to 12.39.
    banco.executaRoteiro(
        "DELETE FROM sys_arredondapreco; INSERT INTO sys_arredondapreco VALUES ('5', '9'), ('9', '9')");
    for (const auto& [custo, preco] :
         {std::pair{12.35_rs, 12.39_rs}, {12.29_rs, 12.39_rs}, {12.37_rs, 12.30_rs}, {12.30_rs, 12.30_rs}}) {
        calculo.Calcula({.custo = custo});
        EXPECT_EQ(calculo.PegaPrecoSugerido().preco, preco);
    }
}

} // namespace

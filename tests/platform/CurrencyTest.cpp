/*
 * Checks money arithmetic, rounding and Brazilian number texts. Products and quotients keep more
 * precision and range than a Currency until they are rounded or stored.
 */
#include "platform/Formatos.h"
#include "support/Teste.h"

TEST(Dinheiro, AFormulaIsRoundedOnceAtItsEnd)
{
    // The exact product is 14.1645.
    EXPECT_EQ(RoundToCurr(2, 0.355_rs * 39.90_rs), 14.16_rs);
    EXPECT_EQ(RoundToCurr(2, 0.0333_rs * 0.15_rs), 0_rs) << "0.004995 must not become 0.005 and then 0.01";
    EXPECT_EQ(Currency(100_rs / 3 * 3), 100_rs);
    EXPECT_EQ(RoundToCurr(2, 200_rs * (1 - 12.5_rs / 100) + 0.004_rs), 175_rs);
    // Halves go away from zero, while TruncToCurr below cuts towards it.
    EXPECT_EQ(RoundToCurr(2, -2.345_rs), -2.35_rs);
    EXPECT_EQ(TruncToCurr(2, -200_rs / 3), -66.66_rs);
    EXPECT_TRUE(1_rs / 3 > 0.3333_rs && 0.3334_rs > 1_rs / 3 && 1_rs / -3 < 0);
}

TEST(Dinheiro, DivisionByZeroAndOverflowAreErrors)
{
    const Currency enorme = 900'000'000'000'000_rs;
    EXPECT_THROW(10_rs / 0_rs, Erro);
    EXPECT_THROW(enorme + enorme, Erro);
    EXPECT_THROW(RoundToCurr(2, enorme * enorme), Erro);
    // The product alone would not fit a Currency, but the division brings it back into range
    // before it is stored.
    EXPECT_EQ(Currency(enorme * enorme / enorme), enorme);
}

TEST(Dinheiro, IsWrittenAndReadTheBrazilianWay)
{
    EXPECT_EQ(CurrToStr2(-1234567.895_rs), "-1.234.567,90");
    // The third argument cuts instead of rounding, which would give 46.
    EXPECT_EQ(CurrToStr2(-123.459_rs, 2, true), "-123,45");
    EXPECT_EQ(CurrToStr2(-0.004_rs), "0,00");
    EXPECT_EQ(fCurrStr(3, 1000_rs), "1.000");
    EXPECT_EQ(fCurrStr(3, 0.35_rs), "0,350");
    EXPECT_EQ((1.5_rs).texto(10), "1.5000000000");

    // Text that is no number, or too large a one, gives 0 and no error; a fifth decimal is rounded
    // into the fourth.
    const std::pair<QString, Currency> casos[] = {
        {" 1.234,56 ", 1234.56_rs},
        {"-,5", -0.5_rs},
        {"10%", 10_rs},
        {"0,33335", 0.3334_rs},
        {"", 0_rs},
        {"1,2,3", 0_rs},
        {"abc", 0_rs},
        {QString(50, u'9'), 0_rs},
    };
    for (const auto& [texto, valor] : casos)
        EXPECT_EQ(StrToCurr2(texto), valor) << texto.toStdString();
}

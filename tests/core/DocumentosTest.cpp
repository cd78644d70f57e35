/*
 * Checks the verification of document and product numbers, their punctuation, and the spelling of
 * amounts in Portuguese.
 */
#include "core/Documentos.h"

#include "core/Extenso.h"
#include "support/Teste.h"

TEST(Documentos, CheckDigitsAreVerified)
{
    for (const char* valido : {"529.982.247-25", "11222333000181"})
        EXPECT_TRUE(ValidaCPFCNPJ(valido)) << valido;
    // Either wrong check digit is enough to refuse a number. Eleven equal digits satisfy the
    // arithmetic and must be refused separately.
    for (const char* invalido : {"529.982.247-26", "529.982.247-15", "11222333000182", "11111111111", "123", ""})
        EXPECT_FALSE(ValidaCPFCNPJ(invalido)) << invalido;
    for (const char* valido : {"7891000315507", "17891000315504", "96385074", "036000291452"})
        EXPECT_TRUE(ValidaEan(valido)) << valido;
    for (const char* invalido : {"7891000315508", "4006381333931", "789100031550A", ""})
        EXPECT_FALSE(ValidaEan(invalido)) << invalido;
    // Formatting does not verify: this number's first check digit would have to be 2, not 8.
    EXPECT_EQ(FormataCPFCNPJ("99222333000181"), "99.222.333/0001-81");
}

TEST(Documentos, AmountsAreWrittenInWords)
{
    // Covers the irregular joins: 100 alone is CEM but 115 starts with CENTO, 1200 takes E after
    // MIL while 21234 does not, and only round millions take DE.
    const std::pair<Currency, const char*> casos[] = {
        {0.01_rs, "UM CENTAVO."},
        {1_rs, "UM REAL."},
        {100_rs, "CEM REAIS."},
        {115.21_rs, "CENTO E QUINZE REAIS E VINTE E UM CENTAVOS."},
        {1200_rs, "MIL E DUZENTOS REAIS."},
        {21234_rs, "VINTE E UM MIL DUZENTOS E TRINTA E QUATRO REAIS."},
        {2'000'000_rs, "DOIS MILHÕES DE REAIS."},
        {1'000'005_rs, "UM MILHÃO E CINCO REAIS."},
    };
    for (const auto& [valor, extenso] : casos)
        EXPECT_EQ(ValorPorExtenso(valor), extenso);
}

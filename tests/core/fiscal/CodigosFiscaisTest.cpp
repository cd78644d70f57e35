/*
 * Checks the conversions behind fiscal documents: state codes, access keys, amounts, dates and tax
 * situation codes. Bad input is answered in different ways, by an empty result with a message, by
 * an exception or by clearing the field, and the tests fix which one applies. Several results
 * depend on the session's tax regime, the clock or the TZ variable, so these are set first.
 */
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/Rateio.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TextosNFe.h"
#include "core/forms/CamposFiscais.h"
#include "platform/Relogio.h"
#include "support/Teste.h"

using CodigosFiscais = Teste;

TEST_F(CodigosFiscais, StatesMapBothWaysAndOnlyAsWholeEntries)
{
    EXPECT_EQ(CodigoIbgeUF(" SP "), 35);
    EXPECT_EQ(UFDoCodigoIbge(53), "DF");
    EXPECT_TRUE(operador.mensagens.isEmpty());
    // Outer spaces are ignored but case is not, and a partial code finds nothing. These three and
    // the 5 below account for the four messages.
    for (const char* errado : {"sp", "S", ""})
        EXPECT_EQ(CodigoIbgeUF(errado), 0);
    EXPECT_EQ(UFDoCodigoIbge(5), "");
    EXPECT_EQ(operador.mensagens.size(), 4);
}

TEST_F(CodigosFiscais, KeysAndAmounts)
{
    // Weights 2 to 9 repeat from the right: they add up to 229 over 43 digits, times 7 is 1603,
    // which leaves 8 when divided by 11, and 11 minus 8 is 3.
    EXPECT_EQ(CalculaDigitoChaveNFe(QString(43, u'7')), "3");
    EXPECT_EQ(CalculaDigitoChaveNFe(QString(42, u'0') + "1"), "9");
    EXPECT_EQ(CalculaDigitoChaveNFe(""), "0");
    EXPECT_EQ(CalculaDigitoChaveNFe("12a"), "X");
    EXPECT_FALSE(ChaveNFeSemCnpj("11.222.333/0001-81", "3526071122233300018155"));
    // A CNPJ without digits counts as absent from the key, although empty text is found in any
    // string.
    EXPECT_TRUE(ChaveNFeSemCnpj("./-", "3526071122233300018155"));

    AjustaRelogio({{2026, 7, 6}, {12, 0}});
    EXPECT_EQ(DataAtualNFe(), "2026-07-06");
    // Each share is the rounded running total less the previous one: -3.33, -6.67 and -10.00 give
    // -3.33, -3.34 and -3.33, so the parts add up exactly.
    EXPECT_THAT(RateiaPeloAcumulado(-10, {30, 30, 30}), testing::ElementsAre(-3.33_rs, -3.34_rs, -3.33_rs));
    EXPECT_THAT(RateiaPeloAcumulado(1, {0, 0}), testing::ElementsAre(0, 0));
    EXPECT_EQ(ValorNFe(2, 1234.495_rs), "1234.50");
    // Rounding comes before the sign check, so this is a plain zero and not a refused negative.
    EXPECT_EQ(ValorNFe(2, -0.001_rs), "0.00");
    EXPECT_THAT(falhaDe([] { ValorNFe(2, -1.5_rs); }), Contem("-1,50"));
}

TEST_F(CodigosFiscais, ADateTimeCarriesTheMachinesOffset)
{
    // TZ belongs to the whole process and would otherwise leak into later tests.
    const auto restaura = qScopeGuard([] { qputenv("TZ", "America/Sao_Paulo"); });
    for (const auto& [zona, fuso] :
         {std::pair{"America/Sao_Paulo", "-03:00"}, {"America/Manaus", "-04:00"}, {"UTC", "+00:00"}}) {
        qputenv("TZ", zona);
        EXPECT_EQ(DataHoraNFe({{2019, 7, 26}, {14, 5, 9}}), QString("2019-07-26T14:05:09") + fuso);
        EXPECT_EQ(DataHoraNFe({{1900, 1, 1}, {0, 0}}), "");
    }
}

TEST_F(CodigosFiscais, ACodeGivesItsLetterByRegime)
{
    // Applies to the cases that name no regime, which is why 500 is read there as a CSOSN.
    SessaoAtual().filial.enquadFisco = 1;
    const struct {
        QString codigo;
        LeituraDeCst leitura;
        QString letra;
        QString aviso;
    } casos[] = {
        {"051", {OperacaoFiscal::Entrada, 3}, "I"},
        {"051", {OperacaoFiscal::Saida, 3}, "T"},
        {"241", {.regime = 2}, "N"},
        {"500", {}, "F"},
        {"500", {.gerandoSped = true}, "T"},
        {" ", {}},
        {"0", {.regime = 3}},
        {"960", {.regime = 3, .pararEmCsosnRuim = true}, "", "Primeiro dígito do CST é inválido:  '9'."},
        {"099", {.regime = 3}, "", "Parâmetro de CST inválido:  '99'"},
        {"10", {}, "", "Parâmetro de CSOSN inválido: '10'"},
    };
    for (const auto& caso : casos) {
        operador.mensagens.clear();
        EXPECT_EQ(fisco_CstTributacao(caso.codigo, caso.leitura), caso.letra);
        EXPECT_EQ(operador.mensagens.join(""), caso.aviso);
    }
    // The same code that only warned in the table stops here. For 960 the flag made no difference,
    // as it concerns CSOSN codes alone.
    EXPECT_THROW(fisco_CstTributacao("10", {.pararEmCsosnRuim = true}), Abortado);

    EXPECT_EQ(fisco_CheckCodTributo(fisco_CheckDescTributo("F")), "F");
    EXPECT_EQ(fisco_CheckDescTributo(""), "");
    EXPECT_EQ(falhaDe([] { fisco_CheckDescTributo("X"); }), "Parâmetro inválido em fisco_CheckDescTributo: 'X'.");
}

TEST_F(CodigosFiscais, ABadTypedCodeShowsTheLegendAndIsCleared)
{
    int legendas = 0;
    RegistraTela<TelaLegendaCst>([&](const TelaLegendaCst&) { ++legendas; });
    const std::tuple<QString, int, bool> casos[] = {{"", 3, true},     {"060", 3, true},  {"900", 1, true},
                                                    {"900", 3, false}, {"060", 1, false}, {"0101", 1, false}};
    for (const auto& [codigo, regime, valido] : casos) {
        QLineEdit campo(codigo);
        EXPECT_EQ(fisco_ValidaCodTributario(&campo, regime), valido);
        EXPECT_EQ(campo.text(), valido ? codigo : "");
    }
    // One legend for each refused code; an empty field is accepted silently.
    EXPECT_EQ(legendas, 3);
}

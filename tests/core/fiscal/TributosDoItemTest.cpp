/*
 * Checks the tax data of a sold item, the buyer's registration status and the classes of authority
 * replies. The first part goes from the product's letter, origin and regime to code, base and
 * CFOP. The last one compares lists held in the program with a function in the database, so a
 * change to one side alone fails here.
 */
#include "core/fiscal/TributosDoItem.h"
#include "core/Configuracao.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/SituacaoDoComprador.h"
#include "support/TesteComLoja.h"

using TributosDoItem = Teste;

TEST_F(TributosDoItem, TheLetterOriginReductionAndRegimeGiveCodeBaseIcmsAndFcp)
{
    const struct {
        IcmsDoProduto produto;
        bool simples;
        QString codigo;
        IcmsDoItem icms;
        int cfop;
    } casos[] = {
        {{"T", "0", 18}, false, "000", {100, 18, 0}, 5102},
        {{"T", "0", 18, 0, 33.33_rs}, false, "020", {66.67_rs, 12, 0}, 5102},
        {{"T", "2", 18, 2}, false, "200", {100, 18, 2}, 5102},
        {{"I", "1", 18}, false, "140", {}, 5102},
        {{"N", "x"}, false, "041", {}, 5102},
        {{"F", " 8 ", 18}, false, "860", {}, 5405},
        {{"T", "2", 18, 2, 50}, true, "102", {}, 5102},
        {{"I"}, true, "300", {}, 5102},
        {{"N"}, true, "400", {}, 5102},
        {{"F"}, true, "500", {}, 5405},
    };
    for (const auto& caso : casos) {
        EXPECT_EQ(fisco_CodigoDoItem(caso.produto, caso.simples), caso.codigo);
        EXPECT_EQ(fisco_IcmsDoItem(caso.produto, 100, caso.simples), caso.icms) << qPrintable(caso.codigo);
        EXPECT_EQ(fisco_CfopDoBalcao(caso.produto.letra), caso.cfop);
    }
    // Changes the code for ordinary goods only; letter F keeps 5405.
    GravaConfig("IND_ATIV", "0");
    EXPECT_EQ(fisco_CfopDoBalcao("T"), 5101);
    EXPECT_EQ(fisco_CfopDoBalcao("F"), 5405);
}

TEST_F(TributosDoItem, AServiceIsInNoDocument)
{
    const IcmsDoProduto icms{"T", "0", 18};
    const PisCofinsDoItem pisCofins{"01", 1.65_rs, 7.6_rs};
    // Type 09 is enough by itself, but unit SE makes a service only when the third value is 0, as
    // the next two lines show.
    EXPECT_TRUE(fisco_TributosDaVenda({"09", "UN", 10, icms, pisCofins}, false).servico());
    EXPECT_TRUE(fisco_TributosDaVenda({"00", "SE", 0, icms, pisCofins}, false).servico());
    EXPECT_EQ(fisco_TributosDaVenda({"00", "SE", 10, icms, pisCofins}, false).codigo, "000");
    EXPECT_EQ(fisco_TributosDaVenda({"00", "UN", 0, icms, pisCofins}, false).pisCofins, pisCofins);
    // The parentheses keep the macro from splitting the braced list at its commas. Under simples
    // the product's own rates are replaced by code 49 with zeros.
    EXPECT_EQ(fisco_TributosDaVenda({"00", "UN", 10, icms, pisCofins}, true).pisCofins, (PisCofinsDoItem{"49", 0, 0}));
}

TEST_F(TributosDoItem, TheAuthorityGetsOnlyPairsOfRegistrationAndConsumerThatItAccepts)
{
    const QString empresa = "11.222.333/0001-81", pessoa = "529.982.247-25";
    const struct {
        DadosDoComprador comprador;
        SituacaoDoComprador situacao;
    } casos[] = {
        {{empresa, "110.042.490.114", "SP"}, {"1", "110042490114", false}},
        {{empresa, "110.042.490.114", "SP", true}, {"1", "110042490114", true}},
        {{empresa, "", "SP"}, {"9", "", true}},
        {{empresa, "ISENTO", "SP"}, {"9", "", true}},
        {{empresa, "ISENTO", "PR"}, {"2", "", false}},
        {{empresa, "isento ", "PR", true}, {"2", "", true}},
        {{pessoa, "ISENTO", "PR"}, {"9", "", true}},
        {{pessoa, "12.345.678-9", "SP"}, {"9", "", true}}, // An identity card.
        {{pessoa, "P-01100424.3/002", "SP"}, {"1", "011004243002", true}},
    };
    for (const auto& [comprador, situacao] : casos)
        EXPECT_EQ(fisco_SituacaoDoComprador(comprador), situacao) << qPrintable(comprador.inscEst + comprador.uf);
}

using ClassesDeCStat = TesteComEsquema;

TEST_F(ClassesDeCStat, TheDatabaseKnowsTheProgramsOwnLists)
{
    const auto classe = [&](const QString& cStat) {
        return banco.escalar("SELECT fisco_ClasseDoCStat($1)", {cStat}).texto();
    };
    // Codes outside the five lists must give an empty class, not fall into one of them.
    for (const auto& [codigos, letra] : {std::pair(CStatsAutorizados(), "V"),
                                         {CStatsCancelados(), "C"},
                                         {CStatsInutilizados(), "I"},
                                         {CStatsDenegados(), "D"},
                                         {CStatsPendentes(), "P"},
                                         {{"241", "539", ""}, ""}}) {
        for (const QString& cStat : codigos)
            EXPECT_EQ(classe(cStat), letra) << qPrintable(cStat);
    }
    EXPECT_EQ(classe(" 100 "), "V");
}

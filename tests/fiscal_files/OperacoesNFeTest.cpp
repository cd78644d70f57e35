/*
 * Loads the invoice operations from the database, each with its own tax rows nested in it, and
 * checks that they stay empty until the NfeCadOp key is switched on.
 */
#include "fiscal_files/OperacoesNFe.h"

#include "core/Configuracao.h"
#include "support/TesteComLoja.h"

using OperacoesNFe = TesteComEsquema;

TEST_F(OperacoesNFe, AreLoadedWithTheirTaxRowsOnlyWhenSwitchedOn)
{
    // Both tables are filled in reverse, so the indexes below prove the sorting: operation 1 comes
    // first, and its row 2, with 6404, last.
    banco.executaRoteiro(
        "INSERT INTO fc_nfop VALUES (2, 'REMESSA', 5949, 6949), (1, 'VENDA ', 5102, 6102);"
        "INSERT INTO fc_nfopi VALUES (1, 2, '060', '500', 5405, 6404), (1, 1, '000', '102', 5102, 6102)");
    EXPECT_TRUE(CarregaOperacoesNFe(banco).isEmpty());

    GravaConfig("NfeCadOp", "TRUE");
    const NfeOperacoes operacoes = CarregaOperacoesNFe(banco);
    ASSERT_EQ(operacoes.size(), 2);
    EXPECT_EQ(operacoes[0].descricao, "VENDA");
    ASSERT_EQ(operacoes[0].tributos.size(), 2);
    EXPECT_EQ(operacoes[0].tributos[1].cfop2, 6404);
    EXPECT_TRUE(operacoes[1].tributos.isEmpty());
}

/*
 * Tests routines that live in the database: drawing numbers, flags, values per store and the views
 * over davpre. The sequence tests need only the schema and start counting at 1, while the others
 * use the demonstration shop's rows.
 */
#include "core/ProximosNumeros.h"
#include "support/TesteComLoja.h"

#include <future>

using testing::ElementsAre;

namespace {

using Sequencia = TesteComEsquema;
using Rotinas = TesteComLoja;

} // namespace

TEST_F(Sequencia, EightTillsDrawNoNumberTwiceAndAFailedSaveBurnsNone)
{
    const auto sorteia = [this] {
        Banco proprio(endereco);
        QList<int> numeros;
        for (int vez = 0; vez < 100; ++vez) {
            Transacao transacao(proprio);
            const int numero = PegaProximoNumero(proprio, "nf_1");
            // Even passes commit and keep their number. Odd ones leave the scope unconfirmed,
            // which rolls the draw back and frees the number for whichever till comes next.
            if (vez % 2 == 0) {
                transacao.confirma();
                numeros << numero;
            }
        }
        return numeros;
    };
    std::vector<std::future<QList<int>>> caixas;
    for (int i = 0; i < 8; ++i)
        caixas.push_back(std::async(std::launch::async, sorteia));
    QList<int> usados;
    for (auto& caixa : caixas)
        usados << caixa.get();

    // Eight tills keep 50 of their 100 draws, which makes 400. Comparing with exactly 1 to 400
    // catches both faults at once: a number drawn twice appears as a duplicate, and a burnt one
    // leaves a gap.
    QList<int> esperados(400);
    std::iota(esperados.begin(), esperados.end(), 1);
    std::ranges::sort(usados);
    EXPECT_EQ(usados, esperados);
}

TEST_F(Sequencia, NumbersDrawnTogetherFollowTheLastOne)
{
    EXPECT_EQ(PegaProximoNumero(banco, "RECEBER"), 1);
    EXPECT_THAT(PegaProximosNumeros(banco, "receber", 3), ElementsAre(2, 3, 4));
    // Asking for no numbers must not move the sequence: 4 was the last one drawn, and the next
    // draw gives 5.
    EXPECT_THAT(PegaProximosNumeros(banco, "receber", 0), testing::IsEmpty());
    EXPECT_EQ(PegaProximoNumero(banco, "RECEBER"), 5);
}

TEST_F(Sequencia, MovesPastLoadedRowsButNeverBackNorToTheReservedCode)
{
    banco.executaRoteiro("INSERT INTO cliente (codigo) VALUES (70); SELECT usp_AcertaSequencia('cliente')");
    EXPECT_EQ(PegaProximoNumero(banco, "CLIENTE"), 71);

    // The highest loaded row is still 70 although 71 has been drawn. Setting the sequence back to
    // 70 would hand out 71 again.
    banco.executaRoteiro("SELECT usp_AcertaSequencia('cliente')");
    EXPECT_EQ(PegaProximoNumero(banco, "CLIENTE"), 72);
}

TEST_F(Rotinas, AFlagIsEmptyUntilWrittenAndItsNameIgnoresCase)
{
    EXPECT_EQ(AcessaFlagDB(banco, "at_fechtoPed"), "");
    AcessaFlagDB(banco, "at_fechtoPed", "F");
    AcessaFlagDB(banco, "AT_FECHTOPED", "T");
    EXPECT_EQ(AcessaFlagDB(banco, "at_fechtoped"), "T");
}

TEST_F(Rotinas, AStoreSeesItsOwnValuesOverTheProducts)
{
    // The row for store 2 leaves custo null, so the product's 6.25 shows through beside the
    // store's own price. Store 1 has no row and sees the product's values alone.
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, venda, icms_sai) VALUES (1, 2, 11.5, 'F')");
    const char* consulta = "SELECT venda, icms_sai, custo FROM function_estoque_auxiliar($1) WHERE codigo = 1";

    EXPECT_THAT(linhas({consulta, {2}}), ElementsAre("11.5|F|6.25"));
    EXPECT_THAT(linhas({consulta, {1}}), ElementsAre("10|T|6.25"));
    // LIMIT 0 fetches no rows and leaves just the columns to compare, so a column added to estoque
    // must also come out of the function.
    EXPECT_EQ(banco.AbreSQL("SELECT * FROM function_estoque_auxiliar(2) LIMIT 0").colunas(),
              banco.AbreSQL("SELECT * FROM estoque LIMIT 0").colunas());
}

TEST_F(Rotinas, TheViewsKeepDavsAndPreSalesApart)
{
    // The item rows carry no operacao of their own, so dav_i has to tell them apart by the sale
    // they belong to: product 5 is under code 1, a DAV, and product 6 under the pre-sale.
    banco.executaRoteiro("INSERT INTO davpre (codigo, operacao, davop) VALUES (1, 'DAV', 2), (2, 'PRE', NULL);"
                         "INSERT INTO davpre_i (codigo, seq, codprod) VALUES (1, 1, 5), (2, 1, 6)");

    EXPECT_THAT(linhas("SELECT codigo, nome FROM dav"), ElementsAre("1|PEDIDO"));
    EXPECT_THAT(linhas("SELECT codprod FROM dav_i"), ElementsAre("5"));
    EXPECT_THAT(linhas("SELECT codigo FROM prevnd"), ElementsAre("2"));
}

/*
 * Shares a carcass out among its parts, checks the ledger rows and costs that follow, and prints
 * the result from the number that the posting returned.
 */
#include "stock/Abate.h"

#include "support/TesteComLoja.h"

namespace {

class Abate : public TesteComLoja {
protected:
    Abate()
    {
        banco.executaRoteiro(R"(
            INSERT INTO estoque (codigo, nome, un, custo, lucro, venda)
            VALUES (901, 'BOI CASADO', 'KG', 0, 0, 0), (902, 'OSSO', 'KG', 12, 0, 15), (903, 'CARNE', 'KG', 18, 50, 27);
            INSERT INTO est_rendimento_abate VALUES (901, 903, 70, 9, '1'), (901, 902, 30, 5, '0');
            INSERT INTO compra (codigo, refcia, fornec) VALUES (900, '55-000000077', 7))");
    }
};

TEST_F(Abate, TheCarcassBecomesItsPartsAndOnlyFlaggedOnesTakeItsCost)
{
    EXPECT_EQ(est_PartesDoAbate(banco, {1, 901}), (QList<int>{902, 903}));
    // Of the 200, 30% is 60 and 70% is 140; both lose 5%, so 57 and 133 come in. Product 903
    // carries the '1' and takes the cost, 20.004 rounded to 20, while 902 keeps its 12.
    const int numero = est_LancaRendimentoAbate(
        banco, {.codigo = 901, .fornecedor = 7, .custo = 20.004_rs, .processo = 900, .quant = 200});

    EXPECT_EQ(linhas("SELECT codigo, movto, quant, unitario, info FROM razaloja WHERE codigo > 900 ORDER BY chavepri"),
              (QStringList{"902|RA|57|12|900", "903|RA|133|20|900", "901|PA|-200|20.004|900"}));
    EXPECT_EQ(linhas("SELECT custo, venda FROM estoque WHERE codigo > 901 ORDER BY codigo"),
              (QStringList{"12|15", "20|27"}));

    // The total is 57 x 12 + 133 x 20 = 684 + 2660 = 3344, and 190 is the weight of both parts
    // together.
    est_ImprimeRendimentoAbate(banco, numero);
    for (const char* trecho : {"Nº 000001", "901.BOI CASADO", "Perda: 10,00KG", "Rendimento: 95,00%", "55-000000077",
                               "70,00", "190,000", "3.344,00"})
        EXPECT_THAT(impressos.texto(), Contem(trecho));
}

TEST_F(Abate, AProductWithoutAYieldTableIsLeftAlone)
{
    // The number 0 means that nothing was recorded, so printing number 1 must fail.
    EXPECT_EQ(est_LancaRendimentoAbate(banco, {.codigo = 1, .custo = 20, .processo = 900, .quant = 200}), 0);
    EXPECT_EQ(linhas("SELECT 1 FROM est_mov_abate UNION SELECT 1 FROM razaloja WHERE movto = 'PA'"), QStringList());
    EXPECT_THAT(falhaDe([&] { est_ImprimeRendimentoAbate(banco, 1); }), Contem("não encontrada"));
}

} // namespace

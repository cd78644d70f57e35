/*
 * Imports a collector file of 500 codes over a measured connection and allows five round trips in
 * all, which rules out a query per code.
 */
#include "labels/Selecao.h"
#include "platform/Arquivos.h"
#include "support/IdasEVoltas.h"
#include "support/TesteComLoja.h"

namespace {

class Coletor : public TesteComLoja {
protected:
    Coletor()
        : TesteComLoja(1'000)
    {
    }
};

TEST_F(Coletor, LabelsOfFiveHundredCodes)
{
    constexpr int codigos = 500;
    QStringList coletados;
    // Grouping by product takes one barcode from each, so 500 lines must come back as 500 separate
    // items.
    for (const Linha& linha : banco.AbreSQL("SELECT min(ean) FROM estcod GROUP BY codigo LIMIT $1", {codigos}))
        coletados << linha[0].texto() + ",1";
    GravaLinhas(pasta + "coleta.txt", coletados);
    CaboDeRede cabo(endereco);
    FiguraDeIdasEVoltas(
        "collected_500",
        ContaIdasEVoltas(
            banco, cabo,
            [&] { EXPECT_EQ(ItensDoColetor(est_ImportaArquivoColetor(banco, pasta + "coleta.txt")).size(), codigos); }),
        {.todas = 5});
}

} // namespace

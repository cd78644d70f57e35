/*
 * Times two jobs of invoice sending: writing the text file of an invoice with 90 and then 900
 * items, and listing one day among 20,000 and then 200,000 invoices. The file may grow in cost
 * with its items, up to twelve times, but the day's list may at most double, since its answer
 * stays the same.
 */
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/ListaDeNotas.h"
#include "nfe/support/NotaParaEnvio.h"
#include "platform/Relogio.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

namespace {

using EnvioBench = TesteComLoja;

TEST_F(EnvioBench, TextFile)
{
    const auto comItens = [&](int quantos) {
        std::vector<Atribuicoes> itens;
        // Products 21 to 120 are used in turn, so 900 items need no more than 100 products.
        for (int i = 0; i < quantos; ++i)
            itens.push_back({{"codprod", 21 + i % 100}});
        const int nota = GravaNotaParaEnvio(banco, itens);
        return Tempos(9, [&](int) { GeraArquivoNFeTxt(banco, nota, pasta + "nfe.txt"); }).mediana();
    };
    const double pequena = comItens(90);
    const double grande = comItens(900);
    FiguraAte("nfe_file_900_items", grande, "ms", 1000);
    FiguraAte("nfe_file_900_over_90_items", grande / pequena, "x", 12);
}

TEST_F(EnvioBench, ADaysList)
{
    // A hundred invoices a day, going back from today.
    const auto ate = [&](int notas) {
        // Takes the total wanted, not the number to add: numbering resumes after the present
        // count, so the second call inserts 20,001 to 200,000. This needs codes to run from 1
        // without gaps. Invoices 1 to 100 are today's, so both calls list exactly 100.
        banco.ExecutaSQL(R"(
            WITH novas AS (
                INSERT INTO fc_nf (codigo, numero, emissao, resp, codfil, coduser)
                SELECT n, n, current_date - (n - 1) / 100, 1 + n % 6, 1, 2
                FROM generate_series((SELECT count(*)::integer + 1 FROM fc_nf), $1::integer) n RETURNING codigo)
            INSERT INTO fc_nfi (codigo, codprod, quant) SELECT codigo, 1 + codigo % 20, 1 FROM novas)",
                         {notas});
        banco.ExecutaSQL("ANALYZE fc_nf, fc_nfi");
        return Tempos(21,
                      [&](int) { EXPECT_EQ(ListaDeNotas(banco, {.inicio = Hoje(), .fim = Hoje()}).tamanho(), 100); })
            .mediana();
    };
    const double poucas = ate(20'000);
    const double muitas = ate(200'000);
    FiguraAte("nfe_list_day_of_200000", muitas, "ms", 200);
    FiguraAte("nfe_list_200000_over_20000", muitas / poucas, "x", 2);
}

} // namespace

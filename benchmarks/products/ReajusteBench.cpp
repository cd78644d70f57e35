/*
 * Times mass pricing on a store of 200000 products: listing 10000 of them, then applying a 10
 * percent rise to lots of 1000 and 10000. The ranges of codes are kept apart, so no product is
 * repriced twice during the test.
 */
#include "core/Configuracao.h"
#include "products/precos/Reajuste.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

#include <numeric>

namespace {

class ReajusteEmLojaGrande : public TesteComLoja {
protected:
    ReajusteEmLojaGrande()
        : TesteComLoja(200'000)
    {
        banco.ExecutaSQL("VACUUM ANALYZE");
        GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    }

    QList<ProdutoListado> lista(int primeiro, int quantos)
    {
        QList<int> codigos(quantos);
        std::iota(codigos.begin(), codigos.end(), primeiro);
        return ListaProdutos(banco, codigos);
    }

    double reajusta(int primeiro, int quantos)
    {
        std::vector<QList<ProdutoListado>> lotes;
        // The lots are listed before the clock starts and follow one another: from 10000 with
        // 10000 each, they begin at 10000, 20000 and 30000.
        for (int vez = 0; vez < 3; ++vez)
            lotes.push_back(lista(primeiro + vez * quantos, quantos));
        return Tempos(3, [&](int vez) { AplicaReajuste(banco, lotes[vez], {.percentual = true, .venda = 10}); })
            .mediana();
    }
};

TEST_F(ReajusteEmLojaGrande, MassPricing)
{
    FiguraAte("mass_pricing_list_10000", Tempos(3, [&](int) { EXPECT_EQ(lista(1, 10'000).size(), 10'000); }).mediana(),
              "ms", 2'000);
    const double mil = reajusta(1, 1'000);
    const double dezMil = reajusta(10'000, 10'000);
    FiguraAte("mass_pricing_10000", dezMil, "ms", 30'000);
    FiguraAte("mass_pricing_10000_over_1000", dezMil / mil, "x", 12);
    // Set only now, so the earlier figures are taken before it applies.
    GravaConfig("CompraCustoPorFilial", "TRUE");
    FiguraAte("mass_pricing_10000_per_store", reajusta(50'000, 10'000), "ms", 30'000);
}

} // namespace

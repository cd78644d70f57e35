/*
 * Times the finishing of purchases of 99 and 990 items in a store of 200000 products, and counts
 * the round trips of one of 300 items. Purchases are built before timing or counting starts. The
 * pricing list is measured last because it reads the purchase left in m_ultima by the last
 * finaliza.
 */
#include "purchasing/PrecificacaoDaCompra.h"
#include "purchasing/support/TesteDeCompras.h"
#include "support/IdasEVoltas.h"
#include "support/Medicao.h"

namespace {

class RecebimentoEmLojaGrande : public TesteDeCompras {
protected:
    RecebimentoEmLojaGrande()
        : TesteDeCompras(200'000)
    {
        banco.ExecutaSQL("VACUUM ANALYZE");
    }

    /// Every line changes its product's factor, cost and tax.
    Recebimento compraCom(int quantos)
    {
        std::vector<ItemDeCompra> itens;
        while (std::ssize(itens) < quantos) {
            // Steps of 7 from 100 give 107, 114 and so on, and m_produto carries over between
            // purchases, so none repeats a product. Three purchases of 99 lines and three of 990
            // end at 100 + 3267 * 7 = 22969, well inside the catalogue.
            ItemDeCompra& linha = itens.emplace_back(item(m_produto += 7, 10, 60));
            linha.fator = 12;
            linha.cstVenda = "T";
            linha.aliqVenda = 2;
        }
        // The last code also serves as the second argument, different for each purchase of a test.
        Recebimento compra = nota(itens, m_produto);
        compra.freteC = 45;
        return compra;
    }

    double finalizaCom(int quantos)
    {
        Tempos tempos;
        for (int vez = 0; vez < 3; ++vez) {
            const Recebimento compra = compraCom(quantos);
            tempos.mede([&] { m_ultima = finaliza(compra); });
        }
        return tempos.mediana();
    }

    int m_produto = 100;
    int m_ultima = 0;
};

TEST_F(RecebimentoEmLojaGrande, Finishing)
{
    const double pequena = finalizaCom(99);
    const double grande = finalizaCom(990);
    FiguraAte("purchase_finish_990", grande, "ms", 5'000);
    FiguraAte("purchase_finish_990_over_99", grande / pequena, "x", 12);
    Figura("purchase_pricing_list_990", Tempos(3, [&](int) { ProdutosAPrecificar(banco, m_ultima); }).mediana(), "ms");
}

TEST_F(RecebimentoEmLojaGrande, FromADistantStore)
{
    const Recebimento compra = compraCom(300);
    CaboDeRede cabo(endereco);
    FiguraDeIdasEVoltas(
        "purchase_finish_300",
        ContaIdasEVoltas(banco, cabo, [&] { GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar); }),
        {.todas = 28, .comTravas = 20});
}

} // namespace

#include "sales/Itens.h"
#include "support/Medicao.h"
#include "support/Teste.h"

using VendaBench = Teste;

TEST_F(VendaBench, AddingALineCostsTheSameHoweverLongTheSale)
{
    const NovoItem item{.codProd = 1, .nome = "CAFE", .un = "UN", .quant = 1, .unitarioTab = 10, .unitario = 10};
    // Several lines around each: one alone may be where the sale needs another page of memory.
    Tempos quinta, quingentesima;
    for (int vez = 0; vez < 200; ++vez) {
        tve_Venda venda = vnd_NovaVenda();
        const auto inclui = [&] { vnd_CheckItem(venda, item); };
        for (int linha = 1; linha <= 503; ++linha) {
            if (std::abs(linha - 5) <= 3)
                quinta.mede(inclui);
            else if (std::abs(linha - 500) <= 3)
                quingentesima.mede(inclui);
            else
                inclui();
        }
    }
    // The median is in milliseconds, so 1000 turns it into microseconds.
    Figura("sale_line_5", quinta.mediana() * 1000, "us");
    FiguraAte("sale_line_500_over_line_5", quingentesima.mediana() / quinta.mediana(), "x", 1.3);
}

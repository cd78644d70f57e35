#include "sales/Itens.h"
#include "support/Medicao.h"
#include "support/Teste.h"

using VendaBench = Teste;

TEST_F(VendaBench, AddingALineCostsTheSameHoweverLongTheSale)
{
    const NovoItem item{.codProd = 1, .nome = "CAFE", .un = "UN", .quant = 1, .unitarioTab = 10, .unitario = 10};
    Tempos quinta, quingentesima;
    for (int vez = 0; vez < 200; ++vez) {
        tve_Venda venda = vnd_NovaVenda();
        for (int linha = 1; linha <= 500; ++linha) {
            if (linha == 5 || linha == 500)
                (linha == 5 ? quinta : quingentesima).mede([&] { vnd_CheckItem(venda, item); });
            else
                vnd_CheckItem(venda, item);
        }
    }
    Figura("sale_line_5", quinta.mediana() * 1000, "us");
    FiguraAte("sale_line_500_over_line_5", quingentesima.mediana() / quinta.mediana(), "x", 1.3);
}

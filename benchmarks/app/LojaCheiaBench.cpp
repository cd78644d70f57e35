/*
 * Runs the full-shop fixture, reports its sales and holds its longest wait to 500 ms.
 */
#include "app/support/TesteComLojaCheia.h"
#include "support/Medicao.h"

using LojaCheia = TesteComLojaCheia;

TEST_F(LojaCheia, TheLongestThatATillKeepsTheNextCustomerWaiting)
{
    trabalham(3);
    Figura("app.sales_beside_the_office", vendas, "sales");
    FiguraAte("app.longest_till_wait_beside_the_office", maiorEsperaMs, "ms", 500);
}

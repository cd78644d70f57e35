/*
 * Counts the round trips to the server for an order and a dav of forty lines.
 */
#include "sales/support/VendasADistancia.h"

TEST_F(VendasADistancia, DocumentsOfFortyLines)
{
    FiguraDeIdasEVoltas("order_40_lines", pedido(40), {.todas = 22, .comTravas = 12});
    FiguraDeIdasEVoltas("dav_40_lines", dav(40), {.todas = 14, .comTravas = 7});
}

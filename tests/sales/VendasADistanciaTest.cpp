/*
 * Checks that doubling an order's lines leaves the measured server trips unchanged.
 */
#include "sales/support/VendasADistancia.h"

TEST_F(VendasADistancia, TwiceTheLinesAreSavedInAsManyTripsToTheServer)
{
    EXPECT_EQ(pedido(20), pedido(40));
    EXPECT_EQ(dav(20), dav(40));
    EXPECT_EQ(parcelas(5), parcelas(10));
}

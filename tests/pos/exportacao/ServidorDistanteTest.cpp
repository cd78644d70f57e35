/*
 * Expects exporta to return the same for 40 as for 20, after one discarded call.
 */
#include "pos/support/TesteDeCaixaDistante.h"

using CaixaDistante = TesteDeCaixaDistante;

TEST_F(CaixaDistante, ASaleTwiceAsLongWaitsForTheServerNoMoreOften)
{
    for (const char* especie : {"DN", "NN"}) {
        exporta(1, especie);
        EXPECT_EQ(exporta(40, especie), exporta(20, especie)) << especie;
    }
}

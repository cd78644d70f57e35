/*
 * Counts the round trips to the server of two exports, with "DN" and with "NN".
 */
#include "pos/support/TesteDeCaixaDistante.h"

using CaixaDistante = TesteDeCaixaDistante;

TEST_F(CaixaDistante, AnExportWaitsForTheServerAFewTimes)
{
    FiguraDeIdasEVoltas("sale_exported", exporta(40, "DN"), {.todas = 14, .comTravas = 10});
    FiguraDeIdasEVoltas("sale_given_up", exporta(20, "NN"), {.todas = 44, .comTravas = 40});
}

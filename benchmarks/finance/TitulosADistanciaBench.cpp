/*
 * Settles forty receivables, then forty payables, limiting the round trips of each, in all and
 * with locks.
 */
#include "finance/support/TitulosADistancia.h"

TEST_F(TitulosADistancia, FortyDocumentsAtOnce)
{
    FiguraDeIdasEVoltas("bills_settled_40", quita(TipoFinanc::Receber, 40), {.todas = 8, .comTravas = 4});
    FiguraDeIdasEVoltas("payables_settled_40", quita(TipoFinanc::Pagar, 40), {.todas = 9, .comTravas = 5});
}

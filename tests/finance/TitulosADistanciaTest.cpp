/*
 * Settles 5 and then 10 documents, and card sales alike, expecting equal counts of server round
 * trips.
 */
#include "finance/support/TitulosADistancia.h"

TEST_F(TitulosADistancia, TwiceTheDocumentsTakeAsManyTripsToTheServer)
{
    for (const TipoFinanc tipo : {TipoFinanc::Receber, TipoFinanc::Pagar})
        EXPECT_EQ(quita(tipo, 5), quita(tipo, 10));
    EXPECT_EQ(cartao(5), cartao(10));
}

#include "pos/Reinicio.h"

#include "offline/RotinasCaixa.h"
#include "pos/support/TesteComPdv.h"

using Reinicio = TesteComPdv;

TEST_F(Reinicio, TheIdleTillSaysWhetherItCanSell)
{
    EXPECT_EQ(tela.letreiros.last(), "Caixa Disponível");
    StatusCaixaAberto(caixa, 0);
    ReiniciaPDV(pdv);
    EXPECT_EQ(tela.letreiros.last(), "CAIXA FECHADO");
}

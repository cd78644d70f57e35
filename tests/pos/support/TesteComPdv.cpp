/*
 * Brings a till to its idle state with the register open, and rings items up one by one, stopping
 * at the first refused.
 */
#include "pos/support/TesteComPdv.h"

#include "pos/Reinicio.h"
#include "pos/forms/TelasDoPdv.h"
#include "pos/itens/LancaProduto.h"

TesteComPdv::TesteComPdv(int produtos)
    : TesteComCaixa(produtos)
{
    RegistraTelasDoPdv();
    abreCaixa();
    ReiniciaPDV(pdv);
}

void TesteComPdv::vende(const QStringList& digitados)
{
    for (const QString& digitado : digitados)
        ASSERT_TRUE(LancaProduto(pdv, digitado)) << digitado.toStdString();
}

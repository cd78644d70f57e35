#include "pos/support/TesteComPdv.h"

#include "finance/forms/TelasFinanceiras.h"
#include "pos/Reinicio.h"
#include "pos/forms/itens/RegistroDeTelas.h"
#include "pos/itens/LancaProduto.h"
#include "stock/forms/RegistroDeTelas.h"

TesteComPdv::TesteComPdv(int produtos)
    : TesteComCaixa(produtos)
{
    RegistraTelasDeEstoque();
    RegistraTelasFinanceiras();
    RegistraTelasDeItens();
    abreCaixa();
    ReiniciaPDV(pdv);
}

void TesteComPdv::vende(const QStringList& digitados)
{
    for (const QString& digitado : digitados)
        ASSERT_TRUE(LancaProduto(pdv, digitado)) << digitado.toStdString();
}

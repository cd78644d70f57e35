#include "pos/support/TesteComPdv.h"

#include "finance/forms/TelasFinanceiras.h"
#include "pos/Reinicio.h"
#include "stock/forms/RegistroDeTelas.h"

TesteComPdv::TesteComPdv(int produtos)
    : TesteComCaixa(produtos)
{
    RegistraTelasDeEstoque();
    RegistraTelasFinanceiras();
    abreCaixa();
    ReiniciaPDV(pdv);
}

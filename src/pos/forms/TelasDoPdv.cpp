/*
 * Calls the registration function of stock, finance, sales, items, till, payment and export in
 * turn, so that a single call makes the screens of all these areas known.
 */
#include "pos/forms/TelasDoPdv.h"

#include "finance/forms/TelasFinanceiras.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/exportacao/FormMsgErroExportacao.h"
#include "pos/forms/itens/RegistroDeTelas.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "sales/forms/RegistroDeTelas.h"
#include "stock/forms/RegistroDeTelas.h"

void RegistraTelasDoPdv()
{
    RegistraTelasDeEstoque();
    RegistraTelasFinanceiras();
    RegistraTelasDeVendas();
    RegistraTelasDeItens();
    RegistraTelasDoCaixa();
    RegistraTelasDePagamento();
    RegistraTelasDaExportacao();
}

/*
 * Ties each request for a movement screen to the form that serves it, passing on the product or
 * number that the request carries.
 */
#include "movements/forms/RegistroDeTelas.h"

#include "movements/forms/FormAt_Consig.h"
#include "movements/forms/FormEstBalanco.h"
#include "movements/forms/FormEstTransferenciaReg.h"
#include "movements/forms/FormProducaoIndustrial.h"
#include "movements/forms/FormProducaoReg.h"
#include "movements/forms/interna/TelasMovInterna.h"
#include "stock/TelasDeMovimentacao.h"

void RegistraTelasDeMovimentacao()
{
    RegistraTelasDeMovInterna();
    // The form is a temporary, destroyed at the end of the statement, so `exibe` must last as long
    // as the screen is open.
    RegistraTela<TelaBalanco>([](const auto& tela) { TFormEstBalanco(tela.produto).exibe(); });
    RegistraTela<TelaComposicao>([](const auto& tela) { TFormProducaoIndustrial(tela.produto).exibe(); });
    RegistraTela<TelaOrdemProducao>([](const auto& tela) { TFormProducaoReg(tela.numero).exibe(); });
    RegistraTela<TelaConsignacao>([](const auto& tela) { TFormAt_Consig(tela.numero).exibe(); });
    RegistraTela<TelaTransferencia>([](const auto& tela) { TFormEstTransferenciaReg(tela.numero).exibe(); });
}

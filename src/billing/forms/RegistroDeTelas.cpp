/*
 * Ties a TelaConsultaPedidos request to the order list, passing on its customer.
 */
#include "billing/forms/RegistroDeTelas.h"

#include "billing/forms/FormAt_PedConsulta.h"
#include "finance/Telas.h"

void RegistraTelasDeFaturamento()
{
    RegistraTela<TelaConsultaPedidos>([](const auto& tela) { TFormAt_PedConsulta(tela.cliente).exibe(); });
}

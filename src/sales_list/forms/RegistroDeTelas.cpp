/*
 * Ties three request types to the code that answers them, so that other areas open the list, a
 * sale or the NF-e with AbreTela and the request alone. It has to run before the first such
 * request.
 */
#include "sales_list/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "core/Telas.h"
#include "sales/TelasDeVendas.h"
#include "sales_list/NFeDeVendas.h"
#include "sales_list/forms/FormVndConsulta.h"
#include "sales_list/forms/FormVndVenda.h"

void RegistraTelasDaListaDeVendas()
{
    RegistraTela<TelaConsultaVendas>(
        [](const TelaConsultaVendas& pedido) { TFormVndConsulta(pedido.cliente).exibe(); });
    RegistraTela<TelaVendaOuPedido>([](const TelaVendaOuPedido& pedido) { AbreVendaOuPedido(pedido.venda); });
    RegistraTela<TelaNFeDeVendas>(
        [](const TelaNFeDeVendas& pedido) { GeraNFeDeVendas(BancoCentral(), pedido.vendas); });
}

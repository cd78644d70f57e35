/*
 * Connects the sales screen requests to the code that answers them, so a caller needs only the
 * request type and not the form's header. Each handler receives the request as tela, opens a form,
 * prints or asks a question, and passes back the answer if there is one. These handlers can answer
 * only after RegistraTelasDeVendas has run.
 */
#include "sales/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/Telas.h"
#include "sales/Buscas.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/TelasDeVendas.h"
#include "sales/forms/FormDavCon.h"
#include "sales/forms/FormItensSemEstoque.h"
#include "sales/forms/FormRegItemSe.h"
#include "sales/forms/FormVendaItem_Funcionario.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/pedido/Impressos.h"
#include "stock/TelasDeEstoque.h"

namespace {

// The key is read after exibe() and before the form goes out of scope, so the caller learns which
// record was last in use.
template <class Form>
int cadastra(int codigo)
{
    Form form(codigo);
    form.exibe();
    return form.getUltValorChavePri();
}

} // namespace

void RegistraTelasDeVendas()
{
    RegistraTela<TelaLancamentoPedido>([](const auto& tela) {
        TFormAt_PedLancto form(tela.venda);
        form.exibe();
        return form.levadosAoFechamento();
    });
    RegistraTela<TelaFechamentoPedido>([](const auto& tela) { TFormAt_PedFinal(tela.venda).exibe(); });
    RegistraTela<TelaImprimePedido>(
        [](const auto& tela) { ImprimePedido(BancoCentral(), tela.venda, tela.visualizar); });
    RegistraTela<TelaImprimeConsignacao>(
        [](const auto& tela) { ImprimeConsignacao(BancoCentral(), tela.consignacao); });
    RegistraTela<TelaConsultaDav>([](const auto&) { TFormDavCon().exibe(); });
    RegistraTela<TelaMaioresConsumidores>(
        [](const auto& tela) { RelatMaioresConsumidores(BancoCentral(), tela.produto, tela.inicio, tela.fim); });
    // Access to both areas is verified before the form is created.
    RegistraTela<TelaCadastroItemSe>([](const auto& tela) {
        for (const char* area : {"NCAD", "NCADITEMSE"})
            VerificaAcesso(area);
        return cadastra<TFormRegItemSe>(tela.codigo);
    });
    RegistraTela<TelaCadastroItemSeTipo>([](const auto& tela) { return cadastra<TFormRegItemSeTipo>(tela.codigo); });
    RegistraTela<TelaItensSemEstoque>(
        [](const auto& tela) { return TFormItensSemEstoque(tela.itens, tela.opcoes).exibe(); });
    // An empty optional means that the form was not confirmed; a present but empty list means that
    // the item is to have no employees.
    RegistraTela<TelaFuncionariosDoItem>([](const auto& tela) {
        TFormVendaItem_Funcionario form(tela.item);
        return form.exibe() ? std::optional(form.funcionarios()) : std::nullopt;
    });
    // The plan now in use is left out of the choice. Choosing none gives 0.
    RegistraTela<TelaEscolhePlano>([](const auto& tela) {
        const auto plano = EscolheRegistro(Dados::tPlanove, {.filtro = PlanosExceto(tela.atual).e(tela.permitidos)});
        return plano ? (*plano)["codigo"].inteiro() : 0;
    });
    // Cancelling gives an empty text, which the caller cannot tell from a blank code.
    RegistraTela<TelaCartaoCliente>(
        [](const auto&) { return PedeTexto("Informe o Código do Cartão:").value_or(QString()); });
}

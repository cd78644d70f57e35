#include "sales/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "sales/Buscas.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/TelasDeVendas.h"
#include "sales/forms/FormDavCon.h"
#include "sales/forms/FormItensSemEstoque.h"
#include "sales/forms/FormRegItemSe.h"
#include "sales/forms/FormVendaItem_Funcionario.h"
#include "stock/TelasDeEstoque.h"

namespace {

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
    RegistraTela<TelaConsultaDav>([](const auto&) { TFormDavCon().exibe(); });
    RegistraTela<TelaMaioresConsumidores>(
        [](const auto& tela) { RelatMaioresConsumidores(BancoCentral(), tela.produto, tela.inicio, tela.fim); });
    RegistraTela<TelaCadastroItemSe>([](const auto& tela) { return cadastra<TFormRegItemSe>(tela.codigo); });
    RegistraTela<TelaCadastroItemSeTipo>([](const auto& tela) { return cadastra<TFormRegItemSeTipo>(tela.codigo); });
    RegistraTela<TelaItensSemEstoque>(
        [](const auto& tela) { return TFormItensSemEstoque(tela.itens, tela.opcoes).exibe(); });
    RegistraTela<TelaFuncionariosDoItem>([](const auto& tela) {
        TFormVendaItem_Funcionario form(tela.item);
        return form.exibe() ? std::optional(form.funcionarios()) : std::nullopt;
    });
    RegistraTela<TelaEscolhePlano>([](const auto& tela) {
        const auto plano = EscolheRegistro(Dados::tPlanove, {.filtro = PlanosExceto(tela.atual)});
        return plano ? (*plano)["codigo"].inteiro() : 0;
    });
    RegistraTela<TelaCartaoCliente>(
        [](const auto&) { return PedeTexto("Informe o Código do Cartão:").value_or(QString()); });
}

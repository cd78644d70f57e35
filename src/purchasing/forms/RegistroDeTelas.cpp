/*
 * Binds each purchase screen request to a handler that builds the matching form and runs it. A
 * caller elsewhere opens a screen by its request type alone, as the receipt form does with
 * TelaImportaXmlCompra, and gets back what the handler returns.
 */
#include "purchasing/forms/RegistroDeTelas.h"

#include "core/forms/FormConsulta.h"
#include "purchasing/forms/FormCompraHistoricoCusto.h"
#include "purchasing/forms/FormCompraRecebimentoChecaPedido.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/xml/FormEstAssociaCodProd.h"
#include "purchasing/recebimento/Leitura.h"
#include "stock/TelasDeCompras.h"

namespace {

// Leaves by AbortaComMsg when the right is missing, so the rest of the handler that called it does
// not run.
void exigeAcesso(const QString& area)
{
    if (!UsuarioTemAcesso(area))
        AbortaComMsg("Acesso indisponível.");
}

} // namespace

void RegistraTelasDeCompras()
{
    RegistraTela<TelaRecebimentoCompra>([](const auto& tela) {
        exigeAcesso("MCOM");
        TFormCompraRecebimento(tela.compra).exibe();
    });
    RegistraTela<TelaComprasEmAberto>([](const auto&) {
        exigeAcesso("MCOM");
        // A choice that is cancelled gives an empty result, and no receipt is opened.
        if (const auto compra = EscolheRegistro(Dados::tCompra, {.filtro = ComprasEmAberto()}))
            TFormCompraRecebimento((*compra)["codigo"].inteiro()).exibe();
    });
    RegistraTela<TelaHistoricoCustos>([](const auto& tela) {
        exigeAcesso("MCOM");
        exigeAcesso("MCOMHISTCUSTO");
        AbreHistoricoCusto(tela);
    });
    RegistraTela<TelaImportaXmlCompra>([](const auto&) {
        TFormCompraRecebimentoXML form;
        // The receipt is read from the form while it is still alive; an empty optional tells the
        // caller that nothing was accepted.
        return form.exibe() ? std::optional(form.recebimento()) : std::nullopt;
    });
    RegistraTela<TelaAssociaProdutos>([](const auto& tela) {
        TFormEstAssociaCodProd form(tela);
        return form.exibe() ? std::optional(form.associadas()) : std::nullopt;
    });
    RegistraTela<TelaChecaPedido>([](const auto& tela) { TFormCompraRecebimentoChecaPedido(tela).exibe(); });
}

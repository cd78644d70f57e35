/*
 * Ties screen request types to lambdas that build the matching form and show it, so code that
 * opens a product screen needs the request type and not the form's header; the pricing screens are
 * registered by a function of their own, called first.
 */
#include "products/forms/RegistroDeTelas.h"

#include "products/forms/cadastro/FormRegEstoque.h"
#include "products/forms/cadastro/FormRegEstoqueCST.h"
#include "products/forms/cadastro/FormsDeVariacoes.h"
#include "products/forms/consultas/FormEstEstatist.h"
#include "products/forms/consultas/FormEstHistorico.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "stock/TelasDeProdutos.h"

void RegistraTelasDeProdutos()
{
    RegistraTelasDePrecos();
    RegistraTela<TelaCadastroProduto>([](const auto& tela) {
        VerificaAcessoAosProdutos();
        TFormRegEstoque form(tela);
        form.exibe();
        // Read while the form still exists, so that whoever opened the registry gets a key back.
        return form.getUltValorChavePri();
    });
    RegistraTela<TelaAtribuiGradeCor>([](const auto& tela) { TFormRegEstoqueConfGradeCor(tela.produto).exibe(); });
    RegistraTela<TelaLegendaCst>([](const auto&) { TFormRegEstoqueCST().exibe(); });
    RegistraTela<TelaHistoricoEstoque>([](const auto& tela) { Protege([&] { TFormEstHistorico(tela).exibe(); }); });
    RegistraTela<TelaEstatisticaItem>([](const auto& tela) { TFormEstEstatist(tela.produto).exibe(); });
}

/*
 * Ties each pricing screen request to the dialog that serves it, so callers need only the request
 * structs and not the form classes. Each handler builds its dialog on the stack, runs it to the
 * end and passes back an answer where the request has one.
 */
#include "products/forms/precos/TelasDePrecos.h"

#include "products/cadastro/CadastroDeProdutos.h"
#include "products/forms/precos/FormEstPrecificacaoManual.h"
#include "products/forms/precos/FormPrecificacaoItem.h"
#include "products/forms/precos/FormsDeFaixas.h"
#include "products/forms/precos/FormsDePromocao.h"

void RegistraTelasDePrecos()
{
    RegistraTela<TelaPrecificacaoItem>([](const auto& tela) {
        TFormPrecificacaoItem form(tela);
        // The price is read from the form only after it reports success; otherwise the caller gets
        // nullopt.
        return form.exibe() ? std::optional(form.venda()) : std::nullopt;
    });
    RegistraTela<TelaPrecificacaoAvulsa>([](const auto&) {
        // Access is checked before the dialog is built.
        VerificaAcessoAosProdutos();
        TFormEstPrecificacaoManual().exibe();
    });
    RegistraTela<TelaComissaoPorDesconto>(
        [](const auto& tela) { TFormRegEst_ComissaoPorDesconto(tela.produto).exibe(); });
    RegistraTela<TelaPrecosPorTabela>([](const auto& tela) { TFormRegEstoqueTabpreco(tela.produto).exibe(); });
    RegistraTela<TelaPrecosPorQuantidade>([](const auto& tela) { TFormRegEst_PrecoDiferenciado(tela).exibe(); });
    RegistraTela<TelaPromocaoItem>([](const auto& tela) { return TFormRegEstoquePromocItem(tela.produto).exibe(); });
}

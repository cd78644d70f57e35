/*
 * Ties types of screen request to the windows that answer them, so that the rules can ask by
 * request alone and need not include any form. Dialogs with a resposta() share one template; the
 * others have a handler of their own. RegistraTelasDeItens has to run before the first of these
 * requests is made.
 */
#include "pos/forms/itens/RegistroDeTelas.h"

#include "offline/forms/ConsultaDbf.h"
#include "pos/forms/itens/FormDescontoItem.h"
#include "pos/forms/itens/FormEcf_EstoqueSituacoes.h"
#include "pos/forms/itens/FormEstVerificaLotesItens.h"
#include "pos/forms/itens/FormGradeCor.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/itens/FormPreVendaSelect.h"

namespace {

// The form lives only for the call. Leaving it unconfirmed gives a default-constructed Resposta,
// so for a list of codes "nothing chosen" and "cancelled" look alike.
template <class Pedido, class Form>
void registraDialogo()
{
    RegistraTela<Pedido>([](const Pedido& pedido) -> typename Pedido::Resposta {
        Form form(pedido);
        if (!form.exibe())
            return {};
        return form.resposta();
    });
}

} // namespace

void RegistraTelasDeItens()
{
    registraDialogo<TelaSelectGradeCor, TFormSelectGradeCor>();
    registraDialogo<TelaInfoGradeCor, TFormInfoGradeCor>();
    registraDialogo<TelaSituacaoDoItem, TFormEcf_EstoqueSituacoes>();
    // Only shows the lots: there is no answer to hand back.
    RegistraTela<TelaLotesIrregulares>([](const auto& pedido) { TFormEstVerificaLotesItens(pedido.lotes).exibe(); });
    registraDialogo<TelaDescontoItem, TFormDescontoItem>();
    registraDialogo<TelaPreVendaSelect, TFormPreVendaSelect>();
    RegistraTela<TelaInformaPeso>([](const TelaInformaPeso& pedido) {
        // Three decimals, so a weight in kg goes down to the gram. No check is passed on to
        // PedeNumero.
        return PedeNumero({.titulo = "Peso do Item",
                           .subtitulo = pedido.produto,
                           .rotulo = QString("Peso em %1:").arg(pedido.un),
                           .decimais = 3});
    });
    RegistraTela<TelaEscolheProdutoOffLine>([](const TelaEscolheProdutoOffLine& pedido) {
        return ConsultaDbfEntre(pedido.caixa.dmECF.estcod, pedido.produtos);
    });
    RegistraTela<TelaFuncionarioOffLine>([](const TelaFuncionarioOffLine& pedido) {
        // Only the code is handed on, not the whole row found.
        const auto funcionario = ConsultaDbf(pedido.caixa.dmECF.funario);
        return funcionario ? std::optional(funcionario->codigo) : std::nullopt;
    });
}

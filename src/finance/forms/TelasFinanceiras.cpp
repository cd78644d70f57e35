/*
 * Ties each kind of screen request to a handler that builds the matching form, shows it and, for
 * two of them, turns the outcome into an answer. Whoever asks needs to know the request type, not
 * the form class, so the registration has to run before the first request.
 */
#include "finance/forms/TelasFinanceiras.h"

#include "core/Sessao.h"
#include "finance/Telas.h"
#include "finance/TelasDoMenu.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"
#include "finance/forms/extrato/FormFinancRegAvulso.h"
#include "finance/forms/gerencial/FormGr_MovtoArqReg.h"

void RegistraTelasFinanceiras()
{
    RegistraTela<TelaCadastroCliente>([](const TelaCadastroCliente& pedido) {
        // The three areas are checked before the form is built.
        for (const char* area : {"NCAD", "NCADCLI", "NCADCLICAD"})
            VerificaAcesso(area);
        TFormRegCliente form(pedido.codigo);
        form.exibe();
        return form.getUltValorChavePri();
    });
    RegistraTela<TelaLancamentoCheques>([](const TelaLancamentoCheques& pedido) {
        Tf_CtrlChequeReg form(pedido.cheques, pedido.valor);
        // Confirming with an empty grid, possible when the amount is 0, gives the same answer as
        // giving up: nothing.
        return form.exibe() && !form.lancados().cheques.isEmpty() ? std::optional(form.lancados().cheques)
                                                                  : std::nullopt;
    });
    RegistraTela<TelaExtratoFinanceiro>(
        [](const auto& pedido) { TFormFinancExtrato(pedido.tipo, pedido.pessoa).exibe(); });
    // Here the request carries no person, so the form starts from the type alone.
    RegistraTela<TelaExtratoPorCodigo>([](const auto& pedido) { TFormFinancExtrato(pedido.tipo).exibe(); });
    RegistraTela<TelaQuitacaoEmLote>([](const auto& pedido) { TFormFinancQuitacaoLtReg(pedido.tipo).exibe(); });
    RegistraTela<TelaLancamentoAvulso>([](const auto& pedido) { TFormFinancRegAvulso(pedido.tipo).exibe(); });
    RegistraTela<TelaArquivosGerenciais>([](const auto&) { TFormGr_MovtoArqReg().exibe(); });
}

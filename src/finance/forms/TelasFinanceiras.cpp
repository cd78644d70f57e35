#include "finance/forms/TelasFinanceiras.h"

#include "core/Sessao.h"
#include "finance/Telas.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/forms/cliente/FormRegCliente.h"

void RegistraTelasFinanceiras()
{
    RegistraTela<TelaCadastroCliente>([](const TelaCadastroCliente& pedido) {
        for (const char* area : {"NCAD", "NCADCLI", "NCADCLICAD"})
            VerificaAcesso(area);
        TFormRegCliente form(pedido.codigo);
        form.exibe();
        return form.getUltValorChavePri();
    });
    RegistraTela<TelaLancamentoCheques>([](const TelaLancamentoCheques& pedido) {
        Tf_CtrlChequeReg form(pedido.cheques, pedido.valor);
        return form.exibe() && !form.lancados().cheques.isEmpty() ? std::optional(form.lancados().cheques)
                                                                  : std::nullopt;
    });
}

#pragma once

#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/tef/DialogosTef.h"

/// How much goes on the card, and whether as debit or credit.
class TFormTefFormaPagto : public TFormPadraoECF {
public:
    explicit TFormTefFormaPagto(Currency maximo);

    FormaPagtoTef escolha() const;

private:
    void FormShow() override;
    void btnF7Click() override;

    const Currency m_maximo;
    TEditNum* edtTefPagValor = cria<TEditNum>("edtTefPagValor");
    TGrupoOpcoes* rGroupTefDebCred = cria<TGrupoOpcoes>("rGroupTefDebCred", {.itens = {"1 - Débito", "2 - Crédito"}});
};

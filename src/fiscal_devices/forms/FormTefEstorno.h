#pragma once

#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/tef/ClienteTef.h"

/// Gives a card payment back to the customer. The supervisor's release is the caller's business.
class TFormTefEstorno : public TFormPadraoECF {
public:
    /// The client may be null, on a till that has none.
    explicit TFormTefEstorno(ClienteTef* tef);

private:
    void btnF7Click() override;

    ClienteTef* const m_tef;
    TAlignEdit* edtNumControle = cria<TAlignEdit>("edtNumControle", {.maximo = 20});
    TAlignEdit* edtSenhaAdmCancelamento = cria<TAlignEdit>("edtSenhaAdmCancelamento", {.senha = true});
    TEditNum* edtValor = cria<TEditNum>("edtValor");
};

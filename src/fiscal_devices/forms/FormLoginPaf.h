#pragma once

#include "core/forms/FormIdentificacao.h"
#include "till_state/Caixa.h"

/// The till's login, from which a tax inspector reaches the fiscal menu without a password.
class TFormLoginPaf : public TFormLogin {
public:
    explicit TFormLoginPaf(Caixa& caixa);

private:
    void btnF1Click();

    Caixa& m_caixa;
};

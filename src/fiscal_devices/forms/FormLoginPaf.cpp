/*
 * Adds to the login form a button that opens the fiscal menu with the `Login` origin.
 */
#include "fiscal_devices/forms/FormLoginPaf.h"

#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"

TFormLoginPaf::TFormLoginPaf(Caixa& caixa)
    : m_caixa(caixa)
{
    botao("btnF1", "Menu Fiscal", [this] { btnF1Click(); });
}

void TFormLoginPaf::btnF1Click()
{
    m_caixa.ecf.EcfDisponivel = false;
    TFormPaf_MenuFiscal(m_caixa, TFormPaf_MenuFiscal::Origem::Login).exibe();
}

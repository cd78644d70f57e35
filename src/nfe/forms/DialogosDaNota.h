#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "nfe/nota/Incorporacao.h"

#include <QRadioButton>

// The small dialogs of the invoice form.

/// Collects the fiscal coupons that an invoice to that person refers to.
class TFormFisco_nfRegReferenciada : public TFormConfRelat2 {
public:
    explicit TFormFisco_nfRegReferenciada(int pessoa);

    QList<int> vendas() const;

private:
    void ProcessarRelat() override;

    void boxOp1Click();
    void pesquisaPeriodo();
    void pesquisaCoo();
    void btnF3Click();
    void btnLimpartudoClick();
    void totalizar();

    const int m_pessoa;
    QRadioButton* boxOp1 =
        cria<QRadioButton>("boxOp1", "Efetuar a seleção por período, com base no destinatário da NF-e.");
    QRadioButton* boxOp2 =
        cria<QRadioButton>("boxOp2", "Efetuar a seleção manualmente, informando o COO (Número do Cupom Fiscal) ");
    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    TAlignEdit* edtCOO = cria<TAlignEdit>("edtCOO", {.maximo = 6, .numerico = true});
    tGrade<CupomReferenciado>* grid = cria<tGrade<CupomReferenciado>>("grid");
    TRotulo* lblTot = cria<TRotulo>("lblTot");
};

/// Asks for one discount or one surcharge to spread over an invoice's items.
class TFormFiscoNFRateioDescAcres : public TFormPadrao {
public:
    TFormFiscoNFRateioDescAcres();

    /// Negative for a discount.
    Currency valor() const { return edtAcres->Valor() - edtDesc->Valor(); }

private:
    TEditNum* edtDesc = cria<TEditNum>("edtDesc", {.moeda = true});
    TEditNum* edtAcres = cria<TEditNum>("edtAcres", {.moeda = true});
};

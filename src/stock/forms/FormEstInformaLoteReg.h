#pragma once

#include "core/forms/FormConfRelat2.h"
#include "stock/DistribuicaoDeLotes.h"

/// A validity that lies ahead. Without a year it is in this month or in one of the eleven after it.
class TEditValidade : public TEditDate {
public:
    TEditValidade();
    void valida() override;
};

/// Registers a lot of the product whose lots are being chosen.
class TFormEstInformaLoteReg : public TFormConfRelat2 {
public:
    explicit TFormEstInformaLoteReg(DistribuicaoDeLotes& lotes);

private:
    void ProcessarRelat() override;

    DistribuicaoDeLotes& m_lotes;
    TAlignEdit* edtNome = cria<TAlignEdit>("edtNome", {.maximo = 40, .maiusculas = true});
    TEditValidade* edtDtValid = cria<TEditValidade>("edtDtValid");
    QCheckBox* edtFlagBloqVenda = cria<QCheckBox>("edtFlagBloqVenda", "Bloquear Lote para venda ( apenas mostruário).");
};

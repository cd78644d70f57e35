#pragma once

#include "core/forms/FormConfRelat2.h"
#include "stock/DistribuicaoDeLotes.h"

/// Registers a lot of the product whose lots are being chosen.
class TFormEstInformaLoteReg : public TFormConfRelat2 {
public:
    explicit TFormEstInformaLoteReg(DistribuicaoDeLotes& lotes);

private:
    void ProcessarRelat() override;

    DistribuicaoDeLotes& m_lotes;
    TAlignEdit* edtNome = cria<TAlignEdit>("edtNome", {.maximo = 40, .maiusculas = true});
    TEditDate* edtDtValid = cria<TEditDate>("edtDtValid", TEditDate::Vencimento);
    QCheckBox* edtFlagBloqVenda = cria<QCheckBox>("edtFlagBloqVenda", "Bloquear Lote para venda ( apenas mostruário).");
};

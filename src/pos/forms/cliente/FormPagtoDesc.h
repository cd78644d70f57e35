#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormPadraoECF.h"
#include "pos/Pdv.h"

/// A discount or a surcharge on the whole sale or receipt, as a percentage or as an amount.
class TFormPagtoDesc : public TFormPadraoECF {
public:
    TFormPagtoDesc(Pdv& pdv, bool acrescimo);

private:
    void FormShow() override { Foca(edtPercentual); }
    void btnF7Click() override;
    /// Without a discount a receipt keeps its fine and interest; a surcharge of 0 forgives them.
    Currency descAcres() const;
    void acompanhaValor();
    void mostraTotal();

    Pdv& m_pdv;
    const int m_sinal;
    const Currency m_subtotal;
    TEditNum* edtPercentual = cria<TEditNum>("edtPercentual", {.percentual = true, .maximo = 100});
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TVisor* lblTotal = cria<TVisor>("lblTotal", Qt::AlignRight);
};

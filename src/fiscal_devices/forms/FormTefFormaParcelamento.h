#pragma once

#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/tef/DialogosTef.h"

/// In how many instalments a credit card pays, and who finances them.
class TFormTefFormaParcelamento : public TFormPadraoECF {
public:
    TFormTefFormaParcelamento();

    ParcelamentoTef escolha() const;

private:
    void btnF7Click() override;
    void confereParcelas();

    TAlignEdit* edtTefPagParcelas = cria<TAlignEdit>("edtTefPagParcelas", {.maximo = 2, .numerico = true});
    TGrupoOpcoes* rGroupTipoParcelamento =
        cria<TGrupoOpcoes>("rGroupTipoParcelamento", {.itens = {"1 - Admin.", "2 - Loja"}});
    TRotulo* lblJuros = cria<TRotulo>("lblJuros", "Admin.: com juros. Loja: sem juros.");
};

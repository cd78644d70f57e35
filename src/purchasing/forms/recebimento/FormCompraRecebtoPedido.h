#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/GradeConsulta.h"

/// Picks one of a period's open purchase orders.
class TFormCompraRecebtoPedido : public TFormConfRelat2 {
public:
    TFormCompraRecebtoPedido();

    /// The order on the current row; 0 for none.
    int pedido() const { return Grid->Vazia() ? 0 : (*Grid->atual())["codigo"].inteiro(); }

private:
    void ProcessarRelat() override;
    void edtFornecExit();
    void btnPesquisarClick();

    TAlignEdit* edtFornec = cria<TAlignEdit>("edtFornec", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNomeFornec = cria<TVisor>("edtNomeFornec");
    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    TGradeConsulta* Grid = cria<TGradeConsulta>("Grid");
};

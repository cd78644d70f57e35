#pragma once

#include "core/forms/FormPadrao.h"

/// Asks why a record is being cancelled.
class TFormInfoMotivo : public TFormPadrao {
public:
    explicit TFormInfoMotivo(int maximo = 300);

    QString motivo() const { return edtMotivo->texto(); }

private:
    TAlignEdit* edtMotivo = cria<TAlignEdit>("edtMotivo");
};

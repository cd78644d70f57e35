#pragma once

#include "core/forms/FormConfRelat2.h"

/// The base of the dialogs that give a price: Enter alone saves none that needs a warning.
class TFormConfPreco : public TFormConfRelat2 {
protected:
    using TFormConfRelat2::TFormConfRelat2;

    /// What `VendaAbaixoDoCusto` or its like says of a price that isn't as it was read.
    virtual QString alertaDoPreco() const { return {}; }
    /// What the question names of a price that Enter still saves.
    virtual QString lembreteDoPreco() const { return {}; }
    void btnOkClick() override;
};

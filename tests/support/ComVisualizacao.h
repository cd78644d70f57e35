#pragma once

#include "core/forms/FormVisualizaRelatorio.h"
#include "support/GravadorDeImpressos.h"

/// Also shows the real preview, which the test works and closes.
class ComVisualizacao : public GravadorDeImpressos {
public:
    void visualiza(const Impresso& impresso) override
    {
        GravadorDeImpressos::visualiza(impresso);
        TFormVisualizaRelatorio(impresso).exibe();
    }
};

#pragma once

#include "core/forms/FormConsulta.h"
#include "finance/gerencial/PlanoDeContas.h"

/// A management account's number, whose points come by themselves, or a name to find it by.
class TEditConta : public TEditMascara {
public:
    TEditConta();

    void valida() override;

    /// The name that stands in place of a number.
    QString nomeDigitado() const;
    /// For the lookup of the account, whose list then opens on what was typed. A part of a number finds nothing there,
    /// so that Enter takes nothing.
    OpcoesDeBusca busca(const Sql& filtro = {}) const { return {.filtro = filtro, .pesquisa = texto()}; }
};

#pragma once

#include "core/forms/FormPadrao.h"
#include "platform/dbase/ColunaDbf.h"

/// Asks what to look for in one column of an off-line table.
class TFormConPesqDbf : public TFormPadrao {
public:
    /// `inicio` is what the operator had already typed.
    TFormConPesqDbf(const ColunaDbf& coluna, const QString& inicio);

    /// What was typed, as a value of the column; an impossible date stands before all others.
    ValorDbf valor() const;

private:
    TAlignEdit* criaEntrada();
    void FormActivate() override;
    void confirma();

    const ColunaDbf& m_coluna;
    TAlignEdit* EdtPesq = criaEntrada();
};

#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "stock/Saldos.h"

/// How much of a product each location of the store holds. Confirming chooses one.
class TFormRegEstoqueSaldoDep : public TFormConfRelat2 {
public:
    explicit TFormRegEstoqueSaldoDep(int produto);

    /// The text of the selected location.
    QString local() const { return grid->atual() ? grid->atual()->local : QString(); }

private:
    void FormShow() override;
    void ProcessarRelat() override { conclui(); }

    const int m_produto;
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtGrupo = cria<TVisor>("edtGrupo");
    TVisor* edtGenero = cria<TVisor>("edtGenero");
    tGrade<SaldoDoLocal>* grid = cria<tGrade<SaldoDoLocal>>("grid");
    TRotulo* lblEstoque = cria<TRotulo>("lblEstoque");
    TRotulo* edtEstoque = cria<TRotulo>("edtEstoque");
};

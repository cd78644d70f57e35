#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "finance/cliente/Vinculos.h"

/// Chooses the sellers who visit a customer besides the usual one. A deletion is saved at once.
class TFormAT_VendorAdicAFV : public TFormConfRelat2 {
public:
    TFormAT_VendorAdicAFV(int cliente, int vendedorPrincipal);

private:
    void FormShow() override;
    void ProcessarRelat() override;
    void inclui();
    void exclui();

    QList<int> codigos() const;

    const int m_cliente;
    QList<int> m_gravados;
    TEditCodigo* edtVendor = cria<TEditCodigo>("edtVendor");
    TVisor* edtNome = cria<TVisor>("edtNome");
    tGrade<VendedorAdicional>* grid = cria<tGrade<VendedorAdicional>>("grid");
};

#pragma once

#include "core/forms/FormConfRelat2.h"
#include "sales_list/AlteracaoDaVenda.h"

/// Changes a sale's customer or seller, and shows the earlier changes.
class TFormVndAlteraCliVendor : public TFormConfRelat2 {
public:
    explicit TFormVndAlteraCliVendor(int venda);

private:
    void adicionaLog(const QString& nome, const QString& titulo, RegistroAlterado registro);
    void ProcessarRelat() override;

    const int m_venda;
    const ClienteEVendedor m_antes; ///< As the dialog opened: only what the operator changes is written.
    TEditCodigo* edtCliente = cria<TEditCodigo>("edtCliente");
    TVisor* edtNomeCliente = cria<TVisor>("edtNomeCliente");
    TEditCodigo* edtVendor = cria<TEditCodigo>("edtVendor");
    TVisor* edtNomeVendor = cria<TVisor>("edtNomeVendor");
    QTabWidget* abas = cria<QTabWidget>("abas");
};

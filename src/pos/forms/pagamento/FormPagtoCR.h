#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "till_state/Caixa.h"

/// Takes the customer's store credits. Each enters whole; what the sale does not use stays with it.
class TFormPagtoCR : public TFormPadraoECF {
public:
    explicit TFormPagtoCR(Caixa& caixa);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void btnF7Click() override;

    std::optional<CreditoVenda> buscaCredito();
    void inclui();
    QList<CreditoVenda> informados() const { return {grid->linhas().begin(), grid->linhas().end()}; }

    Caixa& m_caixa;
    TEditCodigo* edtNumero = cria<TEditCodigo>("edtNumero");
    TVisor* edtResp = cria<TVisor>("edtResp", Qt::AlignRight);
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);
    tGrade<CreditoVenda>* grid = cria<tGrade<CreditoVenda>>("grid");
};

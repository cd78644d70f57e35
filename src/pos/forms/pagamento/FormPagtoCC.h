/*
 * Declares the window that holds proposed instalments in a grid until they are confirmed.
 */
#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "till_state/Caixa.h"

/// Shows the instalments of a sale on account, to be accepted or adjusted.
class TFormPagtoCC : public TFormPadraoECF {
public:
    explicit TFormPagtoCC(Caixa& caixa);

private:
    // Adds to the instalment the number shown in the grid, counted from 1.
    struct Parcela : ParcelaCarteira {
        int numero = 0;
    };

    void FormShow() override;
    void btnF7Click() override;
    void acerta();
    void mostraDiferenca();

    // A reference, so the Caixa must outlive the window, and what is recorded goes straight into
    // it.
    Caixa& m_caixa;
    tGrade<Parcela>* grid = cria<tGrade<Parcela>>("grid");
    TVisor* lblreceber = cria<TVisor>("lblreceber", Qt::AlignRight);
    TVisor* lblFaltaValor = cria<TVisor>("lblFaltaValor", Qt::AlignRight);
    QLabel* lblOutroTitle = cria<TRotulo>("lblOutroTitle", "Pressione \"F6\" para alterar vencimento.");
};

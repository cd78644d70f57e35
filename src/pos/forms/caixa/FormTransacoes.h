/*
 * Declares the transactions form, whose buttons follow the current grid row.
 */
#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "pos/caixa/Transacoes.h"

/// The till's movements, to print again or to cancel an NFC-e.
class TFormTransacoes : public TFormPadrao {
public:
    explicit TFormTransacoes(Pdv& pdv);

private:
    void FormShow() override;
    void lista();
    void mostraAtual();
    // Returns a copy, which stays valid after lista replaces the rows.
    TransacaoDoCaixa atual() const;
    void cancelaNFCe();

    Pdv& m_pdv;
    TCombo* boxPeriodo = cria<TCombo>("boxPeriodo", {"Desde a abertura do caixa", "Todas as guardadas neste caixa"});
    tGrade<TransacaoDoCaixa>* dbGrid = cria<tGrade<TransacaoDoCaixa>>("dbGrid");
    QWidgetList m_deVenda;
    // The last one is the cancel button, enabled by a rule of its own.
    QWidgetList m_deNFCe;
};

#pragma once

#include "core/forms/FormPadraoECF.h"
#include "pos/Pdv.h"

// The species that take only an amount. Given up, cash and tickets are left empty, while cards and cheques stay as they
// were: see `TelasDePagamento.cpp`.

/// The amount, in large type.
class TFormPagtoValor : public TFormPadraoECF {
protected:
    TFormPagtoValor(const QString& titulo, Caixa& caixa);

    /// Proposes the amount that the species had above `minimo`, or else what remains, and takes it back to `minimo`.
    void propoe(Currency& especie, Currency minimo = 0);
    /// Says that what is typed takes the place of that amount: more money handed over looks like one to add.
    void avisaQueSubstitui(Currency anterior);

    Caixa& m_caixa;
    TEditNum* const edtValor = cria<TEditNum>("edtValor");
};

class TFormPagtoDN : public TFormPagtoValor {
public:
    explicit TFormPagtoDN(Caixa& caixa);

private:
    void FormShow() override;
    void FormClose() override;
    void btnF7Click() override;
    void anunciaTroco();

    const Letreiro m_letreiro = m_caixa.letreiro; ///< What the change is shown in place of.
    QLabel* lblTroco = cria<TRotulo>("lblTroco");
};

class TFormPagtoTK : public TFormPagtoValor {
public:
    explicit TFormPagtoTK(Caixa& caixa);

private:
    void FormShow() override;
    void btnF7Click() override;
};

class TFormPagtoCHSimples : public TFormPagtoValor {
public:
    explicit TFormPagtoCHSimples(Caixa& caixa);

private:
    void FormShow() override;
    void btnF7Click() override;
};

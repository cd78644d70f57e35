/*
 * Declares the window where cheques are typed and listed before they become payment. The grid is
 * the only place that holds them while it is open; informados copies them out for the payment
 * rules.
 */
#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "finance/Cheque.h"
#include "pos/pagamento/Especies.h"

/// Takes cheques one by one, with their bank, account and due date.
class TFormPagtoCH : public TFormPadraoECF {
public:
    explicit TFormPagtoCH(Pdv& pdv);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void btnF7Click() override;

    void inclui();
    void apaga();
    void propoeValor();
    // A copy, so the list passed on does not change when the grid does.
    QList<ChequeVenda> informados() const { return {grid->linhas().begin(), grid->linhas().end()}; }

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    // Worked out once from the sale when the form is built. The order of these three members
    // matters: m_prazos needs m_caixa, which is taken from m_pdv.
    const Prazos m_prazos = PrazosDosCheques(m_caixa);

    TAlignEdit* edtBanco = cria<TAlignEdit>("edtBanco", {.maximo = 3, .numerico = true});
    TAlignEdit* edtAgencia = cria<TAlignEdit>("edtAgencia", {.maximo = tCheque::digitosDaAgencia, .numerico = true});
    TAlignEdit* edtConta = cria<TAlignEdit>("edtConta", {.maximo = tCheque::digitosDaConta, .numerico = true});
    // Not limited to digits, since a check digit may be a letter such as X.
    TAlignEdit* edtContaDig = cria<TAlignEdit>("edtContaDig", {.maximo = 2, .maiusculas = true});
    TAlignEdit* edtNumero = cria<TAlignEdit>("edtNumero", {.maximo = 6, .numerico = true});
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditDate* edtVencto = cria<TEditDate>("edtVencto", TEditDate::Vencimento);
    TEditCPFCGC* edtCpfCgc = cria<TEditCPFCGC>("edtCpfCgc");
    tGrade<ChequeVenda>* grid = cria<tGrade<ChequeVenda>>("grid");
};

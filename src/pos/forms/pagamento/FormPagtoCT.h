#pragma once

#include "core/forms/Grade.h"
#include "pos/forms/pagamento/FormPagtoValor.h"

/// A card passed on a terminal apart from the till, of which only the amount is kept.
class TFormPagtoCTSimples : public TFormPagtoValor {
public:
    explicit TFormPagtoCTSimples(Caixa& caixa);

private:
    void FormShow() override;
    void btnF7Click() override;
};

/// The same for a shop that follows what each administrator owes it: the cards one by one, with their authorizations.
class TFormPagtoCT : public TFormPadraoECF {
public:
    explicit TFormPagtoCT(Pdv& pdv);

private:
    void FormShow() override;
    bool FormCloseQuery() override;
    void btnF7Click() override;

    bool buscaAdministradora();
    void inclui();
    void preparaLinha();
    QList<tParcelasCt> informados() const { return {grid->linhas().begin(), grid->linhas().end()}; }

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TEditCodigo* edtAdmc = cria<TEditCodigo>("edtAdmc");
    TVisor* edtAdmcNome = cria<TVisor>("edtAdmcNome");
    TAlignEdit* edtAutorizacao = cria<TAlignEdit>("edtAutorizacao", {.maximo = 20, .maiusculas = true});
    TAlignEdit* edtParc = cria<TAlignEdit>("edtParc", {.maximo = 2, .numerico = true});
    tGrade<tParcelasCt>* grid = cria<tGrade<tParcelasCt>>("grid");
};

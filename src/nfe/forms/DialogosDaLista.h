#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormConfRelat2.h"

/// Changes the moment at which an invoice's goods leave.
class TFormFisco_NfDtSaida : public TFormConfRelat2 {
public:
    explicit TFormFisco_NfDtSaida(int nota);

private:
    void ProcessarRelat() override;

    const int m_nota;
    TEditDate* edtDt = cria<TEditDate>("edtDt");
    TEditHora* edtHora = cria<TEditHora>("edtHora");
};

/// Sends an NF-e's correction letter. It starts from the latest one, which the new one replaces.
class TFormFisco_NfCCe : public TFormConfRelat2 {
public:
    explicit TFormFisco_NfCCe(int nota);

private:
    void FormShow() override;
    void ProcessarRelat() override;

    const int m_nota;
    TVisor* edtNumero = cria<TVisor>("edtNumero", Qt::AlignRight);
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtPessoa = cria<TVisor>("edtPessoa");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);
    TVisor* edtChaveNfe = cria<TVisor>("edtChaveNfe");
    TEditMemo* edtXCorrecao = cria<TEditMemo>("edtXCorrecao", {.linhas = 7, .maximo = 900});
    TRotulo* lblCondicoes = cria<TRotulo>("lblCondicoes");
};

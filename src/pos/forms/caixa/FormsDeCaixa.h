/*
 * Declares the till's small dialogs. Those that take an amount derive from one base, which keeps
 * the operation to run and handles F7, so a new one needs only a constructor.
 */
#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormIdentificacao.h"
#include "core/forms/FormPadraoECF.h"
#include "pos/caixa/MovimentosDeCaixa.h"

/// An amount of cash and the reason for it.
class TFormValorDeCaixa : public TFormPadraoECF {
protected:
    using Operacao = void (*)(Caixa&, const ValorDeCaixa&);
    TFormValorDeCaixa(Caixa& caixa, Operacao operacao, const QString& titulo, const QString& subtitulo);

private:
    void FormShow() override { Foca(edtValor); }
    void btnF7Click() override;

    Caixa& m_caixa;
    // A plain function pointer: a lambda that captures something cannot be passed here.
    const Operacao m_operacao;
    TEditNum* edtValor = cria<TEditNum>("edtValor", {.maximo = 999'999.99_rs});
    // Takes its limit from MovpdvDbf, so the field follows that constant when it changes.
    TAlignEdit* edtMotivo = cria<TAlignEdit>("edtMotivo", {.maximo = MovpdvDbf::tamanhoMotivo});
};

// Of the three forms for amounts, the one that works on a closed register.
class TFormAbertura : public TFormValorDeCaixa {
public:
    explicit TFormAbertura(Caixa& caixa);
};

class TFormSuprimento : public TFormValorDeCaixa {
public:
    explicit TFormSuprimento(Caixa& caixa);
};

class TFormSangria : public TFormValorDeCaixa {
public:
    explicit TFormSangria(Caixa& caixa);
};

class TFormAbrirGaveta : public TFormPadraoECF {
public:
    explicit TFormAbrirGaveta(Caixa& caixa);

private:
    void btnF7Click() override;

    Caixa& m_caixa;
    TAlignEdit* edtMotivo = cria<TAlignEdit>("edtMotivo", {.maximo = MovpdvDbf::tamanhoMotivo});
};

class TFormDataMovto : public TFormPadraoECF {
public:
    explicit TFormDataMovto(Caixa& caixa);

private:
    void btnF7Click() override;

    Caixa& m_caixa;
    TEditDate* edtData = cria<TEditDate>("edtData");
};

/// Keeps everybody out of the till until its operator, or a supervisor, comes back.
class TFormBloqueio : public TFormIdentificacao {
public:
    TFormBloqueio();

private:
    // Refuses a request to close, so the lock cannot be dismissed that way.
    bool FormCloseQuery() override { return false; }
    // Returns to accept and throws to refuse.
    void confere(int codigo, const QString& senha) override;
};

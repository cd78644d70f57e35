#pragma once

#include "core/forms/FormPadrao.h"

/// The base of the dialogs in which a user types a code and a password. A refusal keeps the dialog open.
class TFormIdentificacao : public TFormPadrao {
public:
    int codigo() const { return edtCodigo->inteiro(); }

protected:
    TFormIdentificacao(const QString& titulo, const QString& subtitulo, const QString& rotuloDoBotao);

    /// Throws when that is not somebody who may go on.
    virtual void confere(int codigo, const QString& senha) = 0;

    TRotulo* const lblMsg = cria<TRotulo>("lblMsg");

private:
    void confirma();

    TAlignEdit* const edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 4, .numerico = true});
    TAlignEdit* const edtSenha = cria<TAlignEdit>("edtSenha", {.senha = true});
};

/// Logs the operator in.
class TFormLogin : public TFormIdentificacao {
public:
    TFormLogin();

private:
    void confere(int codigo, const QString& senha) override;
};

/// A supervisor's release of what the logged user may not do alone.
class TFormLiberacaoSupervisor : public TFormIdentificacao {
public:
    /// The message is its title lines, then "|" and the detail.
    explicit TFormLiberacaoSupervisor(const QString& mensagem);

private:
    void confere(int codigo, const QString& senha) override;
};

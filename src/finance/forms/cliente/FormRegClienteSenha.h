#pragma once

#include "core/forms/FormPadrao.h"

/// Asks a customer for a new purchase password. Storing it is the caller's work.
class TFormRegClienteSenha : public TFormPadrao {
public:
    explicit TFormRegClienteSenha(QString guardada);

    QString novaSenha() const { return edtS1->texto(); }

private:
    void salva();

    const QString m_guardada;
    TAlignEdit* edtAtual = cria<TAlignEdit>("edtAtual", {.senha = true});
    TAlignEdit* edtS1 = cria<TAlignEdit>("edtS1", {.senha = true});
    TAlignEdit* edtS2 = cria<TAlignEdit>("edtS2", {.senha = true});
};

#pragma once

#include "core/forms/FormPadrao.h"

/// The calculator of F12. It works as a desk one does: each operator applies the one before it, and Enter ends the sum.
class TFormCalculadora : public TFormPadrao {
public:
    TFormCalculadora();

private:
    bool FormKeyDown(QKeyCombination tecla) override;
    void opera(QChar proxima);
    void zera();

    Currency m_acumulado;
    QChar m_operacao = u'=';
    TRotulo* lblConta = cria<TRotulo>("lblConta");
    TEditNum* edtValor = cria<TEditNum>("edtValor", {.decimais = 4, .maximo = 99'999'999'999.9999_rs});
};

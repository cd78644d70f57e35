#pragma once

#include "core/forms/FormPadrao.h"

/// A question of the card provider, with a line for the answer.
class TFormTefPergunta : public TFormPadrao {
public:
    TFormTefPergunta(const QString& titulo, const QString& pergunta);

    QString resposta() const { return edtResposta->texto(); }

private:
    void FormShow() override { Foca(edtResposta); }

    TEditMemo* memoPergunta = cria<TEditMemo>("memoPergunta", {.linhas = 8});
    TAlignEdit* edtResposta = cria<TAlignEdit>("edtResposta");
};

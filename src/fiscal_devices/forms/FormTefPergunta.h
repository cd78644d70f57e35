#pragma once

#include "core/forms/FormPadrao.h"

/// A question of the card provider, with a line for the answer.
class TFormTefPergunta : public TFormPadrao {
public:
    TFormTefPergunta(const QString& titulo, const QString& pergunta);

    QString resposta() const { return edtResposta->texto(); }

private:
    TEditMemo* memoPergunta = cria<TEditMemo>("memoPergunta", {.linhas = 6});
    TAlignEdit* edtResposta = cria<TAlignEdit>("edtResposta");
};

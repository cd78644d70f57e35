#pragma once

#include "core/forms/FormPadrao.h"

/// Asks for one line of text. Enter confirms, so a reader can answer it.
class TFormPedeTexto : public TFormPadrao {
public:
    explicit TFormPedeTexto(const QString& pergunta, const QString& sugestao = {});

    QString texto() const { return edtTexto->text(); }

private:
    TAlignEdit* edtTexto = cria<TAlignEdit>("edtTexto");
};

/// What the operator typed; nothing when the question was given up.
std::optional<QString> PedeTexto(const QString& pergunta, const QString& sugestao = {});

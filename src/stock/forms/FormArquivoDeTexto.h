#pragma once

#include "core/forms/FormPadrao.h"
#include "stock/Coletor.h"

/// A text file, only to be read.
class TFormArquivoDeTexto : public TFormPadrao {
public:
    explicit TFormArquivoDeTexto(const TelaArquivoDeTexto& tela);
};

#pragma once

#include "platform/Banco.h"

struct OpcoesDoDanfe {
    bool visualizar = true;
    bool imprimir = false;
    bool somenteAviso = false; ///< A missing XML or program gives a warning instead of ending the operation.
    QString impressora;        ///< Empty for the DANFE program's own choice.
};

/// Starts the outside DANFE program on a finished invoice's authorised XML, and does not wait for it.
void EmitirDANFE(Banco& banco, const QString& chave, const OpcoesDoDanfe& opcoes = {});

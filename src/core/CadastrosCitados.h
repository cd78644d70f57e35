#pragma once

#include "core/Tabelas.h"
#include "platform/Banco.h"

/// The records of one registry that a document names; a code of 0 names none.
struct CodigosCitados {
    const TabelaDeDados& tabela;
    QList<int> codigos;
};

/// For the transaction that saves a document: ends it when somebody has deleted one of those records since it was
/// typed, and lets nobody delete another before it is over.
void ExigeCadastros(Banco& banco, const std::vector<CodigosCitados>& citados);

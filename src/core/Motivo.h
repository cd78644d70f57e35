#pragma once

#include "platform/Banco.h"

/// Why a record was cancelled.
struct Motivo {
    int codigo = 0;
    QString tabela;
    QString texto;
};

/// Asks the operator why the record is being cancelled; throws when no reason is given.
Motivo SolicitaMotivo(int codigo, const QString& tabela);

/// Replaces the record's reason, inside the caller's transaction. A blank reason stores nothing.
void GravaMotivo(Banco& banco, const Motivo& motivo);

/// Empty when none was stored.
QString PegaMotivo(Banco& banco, int codigo, const QString& tabela);

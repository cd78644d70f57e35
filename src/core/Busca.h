#pragma once

#include "platform/Sql.h"

/// The column of `estoque` and `cliente` that holds the name as searches compare it: in capitals, without accents. It
/// is no field of its own.
inline const QString campoDeBusca = "busca";

/// A condition on what a name begins with, in which a typed "%" stands for any text. The column is a `campoDeBusca`;
/// one of another table goes through SQL's `sem_acento`.
Sql NomeComecandoCom(const QString& coluna, const QString& texto);

/// Whether a document, a telephone or the like was typed: more than three digits, and no letter.
bool ehNumeroPontuado(const QString& texto);
/// The text without blanks and punctuation, by which such numbers are compared.
QString SemPontuacao(const QString& texto);

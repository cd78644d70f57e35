#pragma once

#include "core/forms/Grade.h"

/// Shows those columns of a document's lines. Where they don't fit the smallest screen, the dispensable ones go, in
/// that order, so that the last column stays in sight.
void MostraColunasQueCabem(GradeBase& grade, QList<int> colunas, const QStringList& dispensaveis);

/// The grid's columns, without those of the optional ones that no line fills: their room is the description's.
QList<int> ColunasUsadas(const GradeBase& grade, const QStringList& opcionais);

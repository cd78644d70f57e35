#pragma once

#include "platform/Banco.h"

/// As many next numbers of a named sequence as `PegaProximoNumero` would draw one by one, in order, for one trip to the
/// server.
QList<int> PegaProximosNumeros(Banco& banco, const QString& sequencia, qsizetype quantos);

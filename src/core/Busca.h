#pragma once

#include <QString>

/// The column of `estoque` and `cliente` that holds the name as searches compare it. It is no field of its own.
inline const QString campoDeBusca = "busca";

#pragma once

#include "platform/Banco.h"

/// Previews the rows of a `ConsultaDeDavs`, grouped by operation and condition.
void RelatDavConAnalitico(Banco& banco, const Sql& consulta, const QString& titulo);

/// Whether the logged user may see a DAV's costs.
bool PodeVerCustosDoDav();

/// Previews what each line of a DAV earns over its cost, once the DAV's discount is shared among the lines.
void RelatComparativoCusto(Banco& banco, int dav);

#pragma once

#include "core/Filial.h"

// For reading a store together with what names it. `CarregaFilial` reads one alone.

/// The row of the store whose code the expression gives, with its city.
Sql SqlDaFilial(const Sql& codigo);
tMdlFilial FilialDa(const Linha& linha);

#pragma once

#include "core/Tabelas.h"

// What the lookups of the sales screens offer.

/// The vehicles or animals served, titled as the shop calls them.
TabelaDeDados TabelaDeItensSe();
/// Whether the shop serves any, and the logged user may register them.
bool PermiteCadastroItemSe();

/// A condition on `at_funario`.
Sql VendedoresAtivos();
/// A condition on `cliente`.
Sql Representantes();
/// A condition on `at_planove`.
Sql PlanosExceto(int plano);

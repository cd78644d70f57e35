#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

/// Gives each line the price that its product, in the same package, has now in the document's plan. The lines keep
/// their discounts, unless `tiraDescontos`. The totals are left to the caller.
void ReajustaItens(Banco& banco, tve_Venda& venda, bool tiraDescontos);

/// Lets the operator choose another plan and, with price tables, reprices the lines. Giving up ends the operation.
/// With `perguntaPrecos` the operator may keep the prices, and only the plan's code changes. `permitidos` is a
/// condition on the plans offered.
void vnd_AlteraPlano(Banco& banco, tve_Venda& venda, bool perguntaPrecos, const Sql& permitidos = {});

#pragma once

#include "nfe/nota/NotaFiscal.h"

/// An order's closing charges no more than its NF-e states. So when the goods still on the invoice of an order that is
/// yet to be closed come down, and are then below their price in the order by more than the plan's discount, or the
/// shop's without a plan, a supervisor has to release them as the closing would ask, or the operation ends. `liberados`
/// has the rows at the prices that need none: as the invoice opened and, from then on, as they were released.
void LiberaPrecosDaNota(Banco& banco, const NotaFiscal& nota, ItensDaNota& liberados, const ItensDaNota& itens);

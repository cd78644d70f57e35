#pragma once

#include "billing/PedidosEmLote.h"

/// Closes billed orders: by themselves those paid only in cash, by boleto or on account, and the others in the closing
/// form. Then tells which were not closed, such as one that was changed since it was listed, and what the others still
/// lack. Needs the right to close.
void FechaPedidosEmLote(Banco& banco, const QList<PedidoDoLote>& pedidos);

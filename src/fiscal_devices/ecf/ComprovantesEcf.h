#pragma once

#include "till_state/Caixa.h"

// The receipts that a till with a fiscal printer in use prints there, as management reports. A sale is named by its
// off-line number. A till without one has them on its receipt printer, from recibos/ComprovantesVenda.h.

/// The goods of a sale without their prices, for an exchange.
bool ImprimeComprovanteTrocaEcf(Caixa& caixa, int venda);

/// A sale with its prices and payments.
bool ImprimeComprovanteVendaEcf(Caixa& caixa, int venda);

/// The instalments that a settlement paid, in as many copies as `Ecf_NViasRecebimento` and the operator want.
/// The debt is what the customer still owes: `ChecaCreditoCliente(...).aberto()`.
void ImprimeComprovantePagamentoEcf(Caixa& caixa, int codop, Currency debitoRestante);

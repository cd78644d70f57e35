#pragma once

#include "till_state/Caixa.h"

// The receipts of a sale on the receipt printer, for a till without a fiscal printer. They are read from the off-line
// store, so any sale still there can be printed again. Failures are shown to the operator. With a fiscal printer in
// use, ecf/ComprovantesEcf.h has the voucher, the exchange receipt and the receipt of a settlement; the kitchen's order
// and the delivery receipt go from here to whichever printer it is.

/// What a customer owes the shop, from the central credit check.
using DebitoDoCliente = std::function<Currency(int cliente)>;

/// The voucher of a sale without a fiscal document, followed by the credit left over when the sale being closed used
/// one. A sale that is not in the store ends the operation.
void ImprimeOrcamentoVenda(Caixa& caixa, int venda, const DebitoDoCliente& debito = {});

/// The sale's items without prices, to go with a gift.
void ImprimeComprovanteTroca(Caixa& caixa, int venda);

/// The order, on the kitchen's printer.
void ImprimeComprovanteCozinha(Caixa& caixa, int venda);

/// With the delivery as the office has it now, or else as the till recorded it.
void ImprimeComprovanteEntrega(Caixa& caixa, int venda, std::optional<EntregaDbf> corrigida = {});

/// What is left on the store credit that the sale used; it is then forgotten.
void ImprimeComprovanteSaldoCredito(Caixa& caixa);

#pragma once

#include "fiscal_devices/recibos/ComprovantesVenda.h"

/// The end of the open sale voucher: totals, payments, customer, instalments and seller.
void ImprimeRodapeOrcamento(Caixa& caixa, const VendaDbf& venda, const DebitoDoCliente& debito);

/// "3.ANA"; empty for a sale without a known seller.
QString TextoDoVendedor(BaseOffLine& dmECF, int vendedor);

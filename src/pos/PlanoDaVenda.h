#pragma once

#include "pos/Pdv.h"

/// Makes that the sale's plan. An unknown one leaves the sale without a plan and ends the operation with a warning.
void CarregaPlanoVenda(Caixa& caixa, int codigo);

/// Whether the sale comes from a DAV or a pre-sale.
bool OperacaoDavPre(const Pdv& pdv);

/// Works out the species that the plan and the customer's segment forbid. A receipt has none of its own.
void DefineEspeciesBloqueadas(Caixa& caixa);

/// Whether a sale kept at this till, and not cancelled, has that internal number.
bool ExisteVendaNumeroInterno(Caixa& caixa, int numero);

/// The percentage off for a cash sale that has no other discount or surcharge and is paid with that cash alone.
/// Returns and receipts get none.
Currency DescontoAVista(const Caixa& caixa, Currency dinheiro);

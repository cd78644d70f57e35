#pragma once

#include "till_state/Caixa.h"

// What a customer takes home to pay a sale on account. A sale without such instalments prints nothing.

/// These two come from the off-line store, so they work without the server.
void ImprimeCarneVendaPDV(Caixa& caixa, int venda, bool visualizar);
void ImprimeDuplicataVendaPDV(Caixa& caixa, int venda, bool visualizar);

/// Exports the sale and prints its boletos; says so when it could not be exported.
void ImprimeBoletosVendaPDV(Caixa& caixa, int venda);
/// The boletos of a sale of the central database.
void ImprimeBoletosProcesso(Banco& banco, int processo);

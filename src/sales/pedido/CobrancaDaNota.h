#pragma once

#include "platform/Banco.h"

// A customer is never charged more for goods than their authorised NF-e states beside the freight. An invoice may be of
// several orders. Services are no part of it, nor are goods that came back.

/// By how much orders charge more than that, by sale code; those that do not are left out.
QMap<int, Currency> CobradoAlemDaNota(Banco& banco, const QList<int>& vendas);
/// By how much an order of that value would; 0 for no more.
Currency CobradoAlemDaNota(Banco& banco, int venda, Currency valor);

/// Ends the operation when the order would, at that value or at the one stored.
void RecusaCobrancaAlemDaNota(Banco& banco, int venda, std::optional<Currency> valor = {});

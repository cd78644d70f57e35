#pragma once

#include "platform/Banco.h"

// A customer is never charged more for goods than their authorised NF-e states beside the freight. An invoice may be of
// several orders. Services are no part of it, nor are goods that came back.

/// In SQL, of the invoice `n` of order `k`: it is authorised, or billing that order would send it as it is.
inline const QString notaDoFaturamento =
    "(n.nfe_sit = 'A' OR n.modelo = '55' AND EXISTS (SELECT FROM at_pedido WHERE codigo = k.codigo AND posicao = 'A'))";

/// By how much orders charge more than that invoice states, by sale code; those that do not are left out.
QMap<int, Currency> CobradoAlemDaNota(Banco& banco, const QList<int>& vendas);
/// By how much an order of that value would; 0 for no more.
Currency CobradoAlemDaNota(Banco& banco, int venda, Currency valor);
/// Whether an order of that value charges all that its invoice states. `foraDela` is what its lines that the invoice
/// lacks are worth.
bool CobraTodaANota(Banco& banco, int venda, Currency valor, Currency foraDela);

/// By product, how many units an order has more than its invoice states or, negative, less.
using DiferencasDaNota = QMap<int, Currency>;
/// Those of the orders, by sale code. Less than an authorised invoice states counts for nothing.
QMap<int, DiferencasDaNota> MercadoriaForaDaNota(Banco& banco, const QList<int>& vendas);

/// The substitution and the IPI that the orders' NF-e add to the goods and the orders don't charge, by sale code; those
/// that charge it all are left out.
QMap<int, Currency> ImpostosNaoCobrados(Banco& banco, const QList<int>& vendas);

/// Ends the operation when the order would, at that value or at the one stored. `faturado` tells that it had
/// receivables before the operation: those can only be lowered in the customer's statement. `acrescimo` is the
/// surcharge that its closing takes.
void RecusaCobrancaAlemDaNota(Banco& banco, int venda, bool faturado, std::optional<Currency> valor = {},
                              Currency acrescimo = 0);

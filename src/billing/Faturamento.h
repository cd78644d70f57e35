#pragma once

#include "billing/PedidosEmLote.h"

/// Told of each order of a run, by its place in the list, as its turn begins and as it ends.
using AndamentoDoLote = std::function<void(int indice, const PedidoDoLote& pedido)>;

/// Gives an open or billed order the receivables that it lacks and leaves it billed, in one transaction.
/// False for an order in any other position, which is left alone.
bool FaturaPedido(Banco& banco, int venda);

/// Bills each order and has its NF-e issued, doing only what is still missing; then tells what was left undone, and
/// what was said of each. No refusal waits for anybody.
/// A reduction lowers the invoices' prices by that percentage. It is refused, with nothing written, when an invoice
/// would then state less than is charged.
void FaturaPedidos(Banco& banco, const QList<int>& vendas, Currency reducao = 0, const AndamentoDoLote& andamento = {});

/// How many copies of each document. A boleto and a DANFE get one at least.
struct ViasDoFaturamento {
    int boleto = 1;
    int notaFiscal = 1;
    int outros = 1; ///< Of an order that has no NF-e.
    int carne = 1;
};

/// Asks which documents and on which printer, and prints them; then names those that failed. It refuses while a sale
/// lacks its authorised NF-e.
void ImprimeFaturamento(Banco& banco, const QList<int>& vendas, const ViasDoFaturamento& vias);

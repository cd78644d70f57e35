#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"
#include "stock/Lancamento.h"

/// Locks a loaded order until the caller's transaction ends. It ends the operation when somebody changed or cancelled
/// the order, or moved it on, since it was loaded.
void TravaPedido(Banco& banco, const tve_Venda& venda);

/// The order's nature as it is stored: goods for the store itself are no sale.
QString NaturezaAGravar(const tve_Venda& venda);

/// Stores an order as a sale, with its stock postings, and answers the sale's number; the document is not changed, so
/// load it again before another save. `total` is stored as it stands. It joins the caller's transaction.
/// An order changed elsewhere, or made from a quote that is no longer open, is refused; so is one beyond the balance,
/// where orders may not be.
int vnd_GravaPedido(Banco& banco, const tve_Venda& venda);

/// Where a document's lines are posted.
struct DestinoDosItens {
    int venda = 0;
    QString movto = MovtoEstoque::venda;
    QString lugar = Estoque::loja; ///< L store, D deposit, or a location's two digits.
};

/// Posts the new lines, reprices the stored ones and takes the cancelled ones out, inside the caller's transaction.
/// A line of a product kept by lot that names none takes the lots that expire first. An external order moves no stock.
void vnd_GravaItensPedido(Banco& banco, const tve_Venda& venda, const DestinoDosItens& destino);

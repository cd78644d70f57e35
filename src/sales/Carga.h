#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"
#include "stock/Lancamento.h"

/// An empty document with the logged user's seller and, where there are price tables, the default one.
tve_Venda vnd_NovaVenda(Banco& banco);

// Each of these replaces one part of the document. Code 0 clears it and needs no database. An unknown operation, plan
// or customer ends the operation with a warning; an unknown seller only warns.

void vnd_CarregaDavOp(Banco& banco, tve_Venda& venda, int codigo);
/// The plan also gives the document its condition, its instalments and its price table.
void vnd_CarregaPlano(Banco& banco, tve_Venda& venda, int codigo);
void vnd_CarregaCliente(Banco& banco, tve_Venda& venda, int codigo);
void vnd_CarregaVendedor(Banco& banco, tve_Venda& venda, int codigo);
void vnd_CarregaReptante(Banco& banco, tve_Venda& venda, int codigo);
void vnd_CarregaItemSe(Banco& banco, tve_Venda& venda, int codigo);

// A document that does not exist ends the operation with a warning.

/// A DAV or pre-sale, in base units. Its discount is `total - subtotal`; `descAcres` stays 0.
[[nodiscard]] tve_Venda vnd_CarregaDavPre(Banco& banco, int codigo);

/// A sale or an order. Its `total` and `subtotal` leave the down payment out.
[[nodiscard]] tve_Venda vnd_CarregaVenda(Banco& banco, int codigo);

/// Replaces the document's lines by those of a stored sale: its stock movements, or an external order's own lines.
void vnd_CarregaItensVenda(Banco& banco, tve_Venda& venda, int codigo);

[[nodiscard]] tve_Venda vnd_CarregaOrcamento(Banco& banco, int codigo);

/// Throws for an inactive seller.
void vnd_ChecaVendedorInativo(Banco& banco, int vendedor);

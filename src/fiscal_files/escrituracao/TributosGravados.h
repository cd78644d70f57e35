#pragma once

#include "core/fiscal/TributosDoItem.h"
#include "platform/Banco.h"

// What a sale's lines in `vendai` say of their taxes, from a row with the columns of `usp_Escrit_NfceItens`.

/// The ICMS that the product had when it was sold.
IcmsDoProduto LeIcmsDaVenda(const Linha& linha);

/// As the sale's document says. A row from before that was stored is worked out, for a store of that regime.
TributosDaVenda LeTributosDaVenda(const Linha& linha, bool simples);

/// Whether a code is one of the Simples Nacional, which tells the regime that the store had then.
bool CodigoDoSimples(const TributosDaVenda& tributos, const IcmsDoProduto& icms);

/// Stores what the sale's document says, or will say, of the lines that have not stored it, or had no PIS/COFINS class.
void GravaTributosDaVenda(Banco& banco, int venda);

/// Gives the lines of a sale, or the one of that `seq`, the taxes that their products have today, for a document still
/// to be made.
void TributaComoOsProdutos(Banco& banco, int venda, int seq = 0);

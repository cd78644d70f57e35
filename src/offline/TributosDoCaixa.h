#pragma once

#include "core/fiscal/TributosDoItem.h"
#include "offline/TabelasMovimento.h"

/// The product's ICMS as the line recorded it.
IcmsDoProduto IcmsDoCaixa(const ItemDbf& item);

/// Writes on the line what the sale's fiscal document says of it: code, CFOP and PIS/COFINS. The line has its
/// `basenfce` already.
void TributaItem(ItemDbf& item, bool simples);

/// A line that was closed before its code was stored, and is no service for all that.
bool SemTributosGravados(const ItemDbf& item);

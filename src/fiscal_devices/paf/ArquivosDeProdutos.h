#pragma once

#include "till_state/Caixa.h"

// Each tells the operator how it went, and answers whether the file was made and signed.

/// `tabprod.txt`: every product with its tax and price.
bool GeraArquivoTabProd(Banco& banco);

/// `Estoque.txt`: the store's stock as it was before the first document of the printer's last day. With no product
/// named, of all.
bool GeraArquivoEstoque(Caixa& caixa, const QList<int>& produtos = {});

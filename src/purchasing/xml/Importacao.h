#pragma once

#include "purchasing/xml/Associacao.h"

/// What the item costs, less its discount and with its taxes and charges.
Currency CustoDoItem(const ItemDoFornecedor& item);
/// The same, of one purchase unit.
Currency CustoDaEmbalagem(const ItemDoFornecedor& item);

/// The receipt of that invoice, with its items as they were linked, ready to be finished at the invoice's own amounts.
/// No total is adjusted to hide what a receipt cannot hold. `local` is the stock point, where there are any.
Recebimento RecebimentoDaNota(Banco& banco, const NotaDoFornecedor& nota, const ItensAssociados& itens,
                              const QString& local = {});

#pragma once

#include "stock/CodbarGradeCor.h"
#include "stock/Produtos.h"

#include <QHash>

// Many products found at once: a list of 500 codes waits for the server no more often than one code.

/// What `est_PegaProduto` answers to each.
std::vector<std::optional<ProdutoLocalizado>> est_PegaProdutos(Banco& banco,
                                                               const std::vector<CodigoDeProduto>& procura);

/// The same for one code that was scanned, which may also be the shop's own label of a product's size.
std::optional<ProdutoLocalizado> est_ProdutoLido(Banco& banco, CodigoDeProduto procura);

/// The products that were scanned, by the text read: the label of a size, a barcode or, of up to six digits, their
/// code. Without those that no product has.
QHash<QString, ProdutoLocalizado> est_ProdutosLidos(Banco& banco, const QStringList& lidos);

/// The product, size and colour that the shop's own label says; nothing when the text is another product's barcode.
tEst_CodbarGradeCor est_EtiquetaLida(Banco& banco, const QString& lido);

#pragma once

#include "stock/Produtos.h"

/// The package whose barcode was scanned where pieces are typed; one piece when there was none.
struct EmbalagemLida {
    QString un;
    Currency fator = 1;

    /// What to ask about a quantity that may have been counted in packages, as a whole one may; else nothing.
    QString duvida(Currency quant, const QString& unDoProduto) const;
};

/// The one that the barcode which found the product stands for.
EmbalagemLida est_EmbalagemLida(Banco& banco, const ProdutoLocalizado& produto);

#pragma once

#include "stock/ProdutoAtual.h"

/// A package that a product may be sold in.
struct Embalagem {
    int codigo = 0;
    QString nome;
    Currency quant;    ///< The units in it; for a packaging, how many of it are used.
    Currency unitario; ///< The price of each of those.
    QString un;
    QString ean;
    Currency fatorProd = 1; ///< How much of a finished product a packaging holds.

    Currency total() const { return RoundToCurr(2, quant * unitario); }
};

/// Offers a finished product's packagings. The one chosen is added to its name and its price.
void EscolheEmbalagemDoAcabado(Banco& banco, b_CheckCadEstoque& produto);

/// Sells the product in the package whose barcode was typed, or else offers its packages, when it has any.
/// `descAcresPlano` is the price table's rate.
void EscolheEmbalagemPorCodBarras(Banco& banco, b_CheckCadEstoque& produto, const QString& digitado,
                                  Currency descAcresPlano);

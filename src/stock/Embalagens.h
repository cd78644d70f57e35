#pragma once

#include "stock/ProdutoAtual.h"

/// A package that a product may be sold in.
struct Embalagem {
    int codigo = 0;
    QString nome;
    Currency quant; ///< The units in it; for a packaging, how many of it are used.
    Currency preco; ///< Of the whole package; of a packaging, what it adds.
    QString un;
    QString ean;
    Currency fatorProd = 1; ///< How much of a finished product a packaging holds.
};

/// Offers a finished product's packagings. The one chosen is added to its name and its price.
void EscolheEmbalagemDoAcabado(Banco& banco, b_CheckCadEstoque& produto);

/// Adds a packaging already chosen to a finished product's price.
void PrecificaNaEmbalagem(Banco& banco, b_CheckCadEstoque& produto, int embalagem);

/// Sells the product in the package whose barcode was typed, or as the unit whose barcode was, or else offers its
/// packages, when it has any. False when the operator chose none.
bool EscolheEmbalagemPorCodBarras(Banco& banco, b_CheckCadEstoque& produto, const QString& digitado, int tabelaPreco);

#pragma once

#include "stock/Produtos.h"

/// The places where stock can be counted: "Loja" and, when it is kept apart, "Depósito"; or else the locations.
QStringList LugaresDoEstoque(Banco& banco);

/// A product's balance in one of those places of the current store.
Currency SaldoNoLugar(Banco& banco, int produto, const QString& lugar);

/// The product with that barcode or code. An unknown one ends the operation with a warning.
ProdutoLocalizado ProdutoParaBalanco(Banco& banco, const QString& texto);

struct Contagem {
    int produto = 0;
    QString lugar;
    Currency quant;
};

/// Brings the balance to the count, whatever moved since the operator saw it.
void LancaBalanco(Banco& banco, const Contagem& contagem);

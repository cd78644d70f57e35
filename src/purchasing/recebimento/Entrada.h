#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// Asks whether the counts made since the day of entry, where the goods came in, had them already; true when there was
/// no such count. For before the transaction.
bool ContagensTinhamAsMercadorias(Banco& banco, const Recebimento& compra);

/// Names the products of which a unit would cost more than it sells for, or a small part of what it did: a wrong factor
/// does either. Empty when there is none. What keeps its cost doesn't count.
QString CustosDuvidosos(Banco& banco, const Recebimento& compra);

/// Names the products to which the finished purchase gave another cost than they had.
void AvisaDosCustosMudados(Banco& banco, int compra);

/// What the saving needs of a product as it stood before.
struct ProdutoAntes {
    QString tipo;
    Currency fator, custo;
    QString icmsSai;
    int aliquota = 0;
};
using ProdutosAntes = QHash<int, ProdutoAntes>;

/// Posts a purchase's goods to stock, and gives its products their new cost and exit taxes. It runs in the transaction
/// that has just saved the purchase under that code, with the products and their slaughter parts locked. `contado` is
/// the answer above.
void DaEntradaNaCompra(Banco& banco, const Recebimento& compra, int codigo, const ProdutosAntes& produtos,
                       const QDateTime& momento, bool contado);

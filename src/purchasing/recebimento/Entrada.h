#pragma once

#include "purchasing/recebimento/Recebimento.h"
#include "sales/MercadoriaDeVolta.h"

/// When the goods came in, as far as the balances go.
struct ChegadaDasMercadorias {
    QDate dia;
    bool contadas = true;  ///< The counts made since then had them.
    QuantNaGrade jaVoltou; ///< Of a customer's return, what is in stock already.
};

/// The day of entry. If there were counts since then, where the goods came in, it asks whether those had them already.
/// Of an imported invoice whose day nobody chose it asks this of the counts since its issue; if those had the goods,
/// they came in on the day of the first of them. For before the transaction.
ChegadaDasMercadorias ConfirmaChegada(Banco& banco, const Recebimento& compra, const QuantNaGrade& jaVoltou = {});

/// Names the products of which a unit would cost more than it sells for, or a small part of what it did: a wrong factor
/// does either. What came in before the product's last purchase doesn't count. Empty when there is none.
QString FatoresDuvidosos(Banco& banco, const Recebimento& compra);

/// Names the finished purchase's products for sale that have no price, and those to which it gave another cost.
void AvisaDosPrecosARever(Banco& banco, int compra);

/// What the saving needs of a product as it stood before.
struct ProdutoAntes {
    QString tipo;
    Currency fator, custo;
    QString icmsSai;
    int aliquota = 0;
};
using ProdutosAntes = QHash<int, ProdutoAntes>;

/// Posts a purchase's goods to stock, and gives its products their new cost and exit taxes. It runs in the transaction
/// that has just saved the purchase under that code, with the products and their slaughter parts locked.
void DaEntradaNaCompra(Banco& banco, const Recebimento& compra, int codigo, const ProdutosAntes& produtos,
                       const QDateTime& momento, const ChegadaDasMercadorias& chegada);

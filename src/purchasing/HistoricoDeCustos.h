#pragma once

#include "platform/Banco.h"
#include "stock/TelasDeCompras.h"

/// What a product cost in one finished purchase, all of its lines together. Amounts are of one stock unit.
struct CustoNaCompra {
    int compra = 0;
    QString refcia;
    QDate emissao, dtEntrada;
    QString fornecedor; ///< "7.NAME - MG"
    QString filial;     ///< "1.NAME"
    Currency quant;     ///< In stock units.
    Currency preco;
    Currency outros; ///< With its share of the purchase's expenses and separate freight.
    Currency desconto, seguro, frete, ipi, st;
    Currency custo;
    Currency subtotal; ///< Of all the units.
};

/// The latest first; by store, when only each store's latest is asked for.
std::vector<CustoNaCompra> HistoricoDeCustos(Banco& banco, const TelaHistoricoCustos& pedido);

struct VendasDoProduto {
    QDateTime ultima;
    Currency quantNoMes;
};

/// With no month, only the date of the last sale.
VendasDoProduto CarregaVendasDoProduto(Banco& banco, int produto, QDate mes);

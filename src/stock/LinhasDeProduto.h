#pragma once

#include "platform/Banco.h"
#include "stock/CodbarGradeCor.h"

/// A sale plan seen as a price table.
struct tTabela {
    int codigo = 0; ///< 0 when no table is in force.
    QString nome;
    Currency descAcresI; ///< The percentage that it adds to the standard price.

    /// The column of a search that holds its prices.
    QString coluna() const { return "preco_tabela_" + QString::number(codigo); }
};

/// The table that prices a sale under that plan: none unless `AtTabPreco` is on. It lowers prices only in a shop that
/// gives discounts.
tTabela TabelaEmVigor(Banco& banco, int plano);

/// Every price table, in code order.
QList<tTabela> TabelasPreco(Banco& banco);

/// A product, alone or under one of its barcodes.
struct ChaveDeProduto {
    int codigo = 0;
    QString ean;
};

/// What the rows of a search carry beyond the product's own data.
struct FormatoDaLinha {
    tTabela tabela;
    QList<tTabela> precosPorTabela; ///< Each gives a column.
    bool comEan = false;
    tEst_CodbarGradeCor gradeCor; ///< The size and colour that a grid barcode asked for.
};

/// The store's and the deposit's balance of the product `e`, as a query with the columns `qtl` and `qtd`.
Sql SqlSaldosDoProduto(const tEst_CodbarGradeCor& gradeCor);

/// A query with one row for each key, and the key's place, from 1, in the column `ordem`.
///
/// A row has the columns of `estoque`, the names of what they point to, the balances `qtl`, `qtd` and `qt`, and the
/// prices. `venda` is, in this order: a running promotion (the price table's while one is in force), the product's own
/// price in the table, the standard price with the table's rate, the standard price. With packages per item, `venda`
/// and `vendapadrao` are those of the barcode's whole package.
Sql SqlLinhasDeProduto(const QList<ChaveDeProduto>& chaves, const FormatoDaLinha& formato);

/// That row for a product already identified, with its `ean`; none when it does not exist.
std::optional<Linha> LinhaDoProduto(Banco& banco, const ChaveDeProduto& chave, int tabelaPreco = 0);

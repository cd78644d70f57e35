#pragma once

#include "platform/Banco.h"
#include "stock/CodbarGradeCor.h"
#include "stock/PrecoDeVenda.h"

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
/// prices: `venda` is the one in force and `vendapadrao` the standard one. With packages per item, they and the price
/// of each table are those of the barcode's whole package.
Sql SqlLinhasDeProduto(const QList<ChaveDeProduto>& chaves, const FormatoDaLinha& formato);

/// That row for a product already identified, with its `ean`; none when it does not exist.
std::optional<Linha> LinhaDoProduto(Banco& banco, const ChaveDeProduto& chave, int tabelaPreco = 0);

#pragma once

#include "platform/Banco.h"

// What a line costs, wherever it is entered or listed. The server's lists ask it in SQL, and the till works it out from
// its own tables; `PrecoDeVendaTest` holds both to the same cases.

/// A sale plan seen as a price table.
struct tTabela {
    int codigo = 0; ///< 0 when no table is in force.
    QString nome;
    Currency descAcresI; ///< The percentage that it adds to the standard price.
    /// The plan is no price table: the shop's own promotions hold under it, beside its own.
    bool comPromocoesDaLoja = false;

    /// The column of a search that holds its prices.
    QString coluna() const { return "preco_tabela_" + QString::number(codigo); }
};

/// The table that prices a sale under that plan: none unless `AtTabPreco` is on.
tTabela TabelaEmVigor(Banco& banco, int plano);

/// That plan as a table, whatever the shop's setting.
tTabela LeTabela(Banco& banco, int plano);

/// Every price table, in code order.
QList<tTabela> TabelasPreco(Banco& banco);

/// A table's rate as it applies: one that lowers prices does so only in a shop that gives discounts.
Currency TaxaDaTabela(Currency descAcres);

/// Whether a promotion at that price is running.
bool PromocaoEmCurso(Currency preco, const QDateTime& inicio, const QDateTime& fim);

/// What the price of a unit is chosen from, in this order.
struct BasesDoPreco {
    Currency promocao; ///< The running one's price; 0 for none. A price table has its own, and not the shop's.
    Currency proprio;  ///< The product's own in the price table; 0 for none.
    Currency taxa;     ///< The table's, if the product follows it.
    Currency padrao;   ///< The store's standard price or, in a package, the package's own.
};

Currency PrecoEmVigor(const BasesDoPreco& bases);

/// A whole package's price, from that of a unit in it.
Currency PrecoDaEmbalagem(Currency unitario, Currency difVenda, Currency fator);

/// The same answers for the products `e` of a query.
struct SqlDoPreco {
    Sql juncao;
    Sql promocao; ///< Null when none is running.
    Sql unitario;
};

/// `padrao` as in `BasesDoPreco`. Each table may be joined once. The promotions are those of the moment given, or of
/// now.
SqlDoPreco SqlPrecoEmVigor(const tTabela& tabela, const Sql& padrao = "e.venda", const QDateTime& momento = {});

/// What a unit of a product costs in that table, or without one.
Currency PrecoDoProduto(Banco& banco, int produto, const tTabela& tabela = {});

/// Joins the promotion that applies without a plan, now or at the moment, as `ip (promocv, data1, data2)`.
Sql SqlPromocaoDaLoja(const QDateTime& momento = {});

/// A price by quantity: what a unit costs once that many are sold.
struct FaixaDePreco {
    Currency quant;
    Currency valor;
    Currency percDesc; ///< Its discount on the sale price, which it keeps when that changes. 0 leaves it at `valor`.

    bool operator==(const FaixaDePreco&) const = default;
};

/// The product's, in ascending quantity; none in a shop that has them switched off.
QList<FaixaDePreco> FaixasDePreco(Banco& banco, int produto);
bool VendePorQuantidade();

/// A unit's price when that many are sold. It never rises with the quantity.
Currency PrecoNaQuantidade(const QList<FaixaDePreco>& faixas, Currency quant, Currency unitario);

/// What happened to the quantity of a product in a sale. More of it never makes its other lines dearer, even when the
/// shop's prices by quantity were changed meanwhile.
enum class MudancaDeQuantidade { Aumento, Reducao };

/// The new price of a line that takes part, from the one that it has and the one before its price by quantity.
struct PrecoDaLinha {
    Currency atual;
    Currency antes;

    Currency na(const QList<FaixaDePreco>& faixas, Currency quant, MudancaDeQuantidade mudanca) const;
};

/// Those that lower that price, each with what a unit then costs in `valor`.
QList<FaixaDePreco> FaixasAplicadas(const QList<FaixaDePreco>& faixas, Currency unitario);

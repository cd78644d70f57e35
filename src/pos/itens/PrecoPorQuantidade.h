#pragma once

#include "stock/PrecoDeVenda.h"
#include "till_state/Caixa.h"

/// What a line comes to at its price, quantity and discount, with its share of approximate tax at that percentage.
void TotalizaItem(ItemDbf& item, Currency ibpt, bool truncando = false);

/// The product's prices by quantity, from the store in use.
QList<FaixaDePreco> FaixasDoCaixa(Caixa& caixa, int produto);

/// The lines of a product in the sale under way, less the cancelled ones.
std::vector<ItemDbf> ItensDoProduto(Caixa& caixa, int produto);
/// Those that count for its prices by quantity and change with them.
std::vector<ItemDbf> ItensPorQuantidade(Caixa& caixa, int produto);
Currency QuantidadeDe(const std::vector<ItemDbf>& itens);

/// How much of a product a sale now has, and what brought it there.
struct QuantidadeNaVenda {
    Currency quant;
    MudancaDeQuantidade mudanca;
};

/// Those of the lines that change then, each keeping its discount. Nothing is written. A fiscal coupon cannot change
/// what it has printed, so with a fiscal printer none does.
std::vector<ItemDbf> AplicaPrecoPorQuantidade(const Caixa& caixa, std::vector<ItemDbf> itens,
                                              const QList<FaixaDePreco>& faixas, const QuantidadeNaVenda& produto,
                                              Currency ibpt);

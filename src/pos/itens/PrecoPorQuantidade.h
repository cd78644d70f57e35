#pragma once

#include "till_state/Caixa.h"

/// What a line comes to at its price, quantity and discount, with its share of approximate tax at that percentage.
void TotalizaItem(ItemDbf& item, Currency ibpt, bool truncando = false);

/// From `quant` units on, each costs `valor`. They come in ascending quantity.
std::vector<PrecoPorQuantDbf> FaixasDePreco(Caixa& caixa, int produto);

/// The unit price of the largest bracket that the quantity reaches.
std::optional<Currency> PrecoDaFaixa(const std::vector<PrecoPorQuantDbf>& faixas, Currency quant);

/// The lines of a product in the sale under way, less the cancelled ones.
std::vector<ItemDbf> ItensDoProduto(Caixa& caixa, int produto);
Currency QuantidadeDe(const std::vector<ItemDbf>& itens);

/// Those of the lines that change at a new unit price, each keeping its discount. Nothing is written. A fiscal coupon
/// cannot change what it has printed, so with a fiscal printer none does.
std::vector<ItemDbf> AplicaPrecoPorQuantidade(const Caixa& caixa, std::vector<ItemDbf> itens, Currency preco,
                                              Currency ibpt);

#pragma once

#include "platform/Currency.h"
#include "stock/TelasDeProdutos.h"

// The pricing dialogs, opened with `AbreTela`. Each reads the product as it is stored and saves by itself.
// `TelaPrecosPorTabela` and `TelaPrecificacaoAvulsa` are in the header above, since other areas ask for them too.

/// One product's cost, expense, margin and price. It answers the price, when the dialog saved.
struct TelaPrecificacaoItem {
    using Resposta = std::optional<Currency>;
    int produto = 0;
    bool naoSalvarVenda = false; ///< The caller saves the price, and nothing can be filed as a request.
    Currency venda;              ///< The price to start with; 0 for the product's.
};

/// A product's unit prices from a quantity on.
struct TelaPrecosPorQuantidade {
    using Resposta = void;
    int produto = 0;
    bool promocaoAtiva = false; ///< The dialog then warns, as it opens, that its prices are not being charged.
};

/// A product's commission by the discount given.
struct TelaComissaoPorDesconto {
    using Resposta = void;
    int produto = 0;
};

/// A product's promotional price and its period. It answers whether it saved.
struct TelaPromocaoItem {
    using Resposta = bool;
    int produto = 0;
};

void RegistraTelasDePrecos();

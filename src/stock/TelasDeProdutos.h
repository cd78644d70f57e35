#pragma once

#include "core/Telas.h"

// The screens of the products area that the menu and other areas ask for.

using TelaPrecificacaoAvulsa = TelaDoMenu<struct MenuPrecificacaoAvulsa>;

/// A product's prices in the price tables.
struct TelaPrecosPorTabela {
    using Resposta = void;
    int produto = 0;
};

/// A product's entries and exits by month; with 0 the operator chooses the product.
struct TelaEstatisticaItem {
    using Resposta = void;
    int produto = 0;
};

#pragma once

#include "core/Telas.h"

// The screens of the purchasing area that the menu and other areas ask for.

/// The receipt of a supplier's invoice: a stored purchase, or a new one with 0.
struct TelaRecebimentoCompra {
    using Resposta = void;
    int compra = 0;
};

using TelaComprasEmAberto = TelaDoMenu<struct MenuComprasEmAberto>;

/// What a product cost in each purchase; with 0 the operator chooses the product.
struct TelaHistoricoCustos {
    using Resposta = void;
    int produto = 0;
};

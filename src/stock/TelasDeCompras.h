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
    bool porFilial = false; ///< Only each store's latest purchase.
    QDate mes;              ///< The first day of the one month wanted, which the caption then names; invalid for all.
};

/// Links the item codes of a partner's order file to our products. A line comes as "their code;description;3;4", and
/// the answer has, in the same order, "our code;our name;3;4": fields 3 and 4 are the caller's and pass unchanged, and
/// a ";" in the name is written as ",". Nothing when the operator gave up.
struct TelaAssociaProdutos {
    using Resposta = std::optional<QStringList>;
    int parceiro = 0; ///< The person whose codes they are; with 0 the links are not stored.
    QStringList linhas;
};

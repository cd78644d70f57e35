#pragma once

#include "till_state/Caixa.h"

/// A condition that a product is sold in, such as with a damaged box, and its price then.
struct SituacaoDoItem {
    QString nome;
    Currency preco;
};

/// Lets the cashier choose among the product's conditions and answers that price; nothing when the product has none
/// or none was chosen.
std::optional<Currency> SelecionaSituacaoItem(Caixa& caixa, int produto, Currency preco);

struct TelaSituacaoDoItem {
    using Resposta = std::optional<Currency>;
    QList<SituacaoDoItem> situacoes;
};

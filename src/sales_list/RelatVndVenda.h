#pragma once

#include "core/Relatorios.h"

/// The analytic listing: each sale with its products, then the totals of all.
class TFormRelatVndVenda : public TFormRelat {
public:
    /// The rows of the sales list's query with items.
    TFormRelatVndVenda(const QString& titulo, const Resultado& itens);
};

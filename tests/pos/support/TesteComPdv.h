#pragma once

#include "pos/Pdv.h"
#include "till_state/support/TesteComCaixa.h"

/// An idle, on-line till of the demonstration shop, with the register open and no fiscal document.
class TesteComPdv : public TesteComCaixa {
protected:
    explicit TesteComPdv(int produtos = LojaDemonstracao().produtos);

    /// Rings items up as the cashier types them: `vende({"2*1", "7899900000028", "0,5*6"})`.
    void vende(const QStringList& digitados);
    /// The rows of the sale under way.
    std::vector<ItemDbf> itensDaVenda() { return base.itens.onde(&ItemDbf::nvenda, caixa.venda.numero); }

    Pdv pdv{caixa};
};

#pragma once

#include "till_state/Caixa.h"

/// A sale to put straight into the off-line store. Its items are taxed at 18 %.
struct VendaGravada {
    struct Item {
        int produto;
        Currency quant;
        Currency unitario;
    };

    int cliente = consumidorSemCadastro;
    std::vector<Item> itens;
    std::vector<std::pair<QString, Currency>> pagamentos;
    int nfce = 0; ///< The number of its authorised note; 0 for none.
};

/// Gives the sale's number.
int GravaVendaOffLine(Caixa& caixa, const VendaGravada& venda);

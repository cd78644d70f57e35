#pragma once

#include "core/Telas.h"
#include "pos/Pdv.h"

// The dialogs that the payment and the closing open.

/// Takes the amount of one species into the payment.
struct TelaPagamentoEmEspecie {
    using Resposta = void;
    Pdv& pdv;
    QString especie;
};

/// Sets the sale's discount or surcharge, and its total.
struct TelaDescontoDoPagamento {
    using Resposta = void;
    Pdv& pdv;
    bool acrescimo = false;
};

struct TelaObservacaoDaVenda {
    using Resposta = void;
    Caixa& caixa;
};

/// Where the sale is to be delivered; nothing when it is not.
struct TelaEntregaDaVenda {
    using Resposta = std::optional<EntregaDbf>;
    Caixa& caixa;
};

/// Why an NFC-e is being cancelled; nothing when the cashier gave up.
struct TelaMotivoDaNFCe {
    using Resposta = std::optional<QString>;
    QString venda; ///< "NFC-e nº 58 - MARIA - R$ 45,00"
};

/// The notice that ends a sale or a receipt.
struct TelaVendaEncerrada {
    using Resposta = void;
    const Caixa& caixa;
    Currency troco; ///< To be handed over in cash.
};

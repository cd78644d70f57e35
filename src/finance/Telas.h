#pragma once

#include "core/Telas.h"
#include "finance/Cheque.h"
#include "finance/Financ.h"

/// The entry of a settlement's cheques. It answers the new list, or nothing when the operator gave up.
struct TelaLancamentoCheques {
    using Resposta = std::optional<QList<tCheque>>;
    QList<tCheque> cheques; ///< Those typed before.
    Currency valor;         ///< What they must reach; 0 for any amount.
};

/// A person's financial statement.
struct TelaExtratoFinanceiro {
    using Resposta = void;
    TipoFinanc tipo = TipoFinanc::Receber;
    int pessoa = 0;
};

/// The list of orders; of one customer when the code is not 0.
struct TelaConsultaPedidos {
    using Resposta = void;
    int cliente = 0;
};

/// The closing of an order, by its sale code; one that is no longer open or billed is only shown.
struct TelaFechamentoPedido {
    using Resposta = void;
    int venda = 0;
};

inline void AbreExtratoFinanceiro(TipoFinanc tipo, int pessoa)
{
    AbreTela(TelaExtratoFinanceiro{tipo, pessoa});
}

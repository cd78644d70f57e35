#pragma once

#include "till_state/Caixa.h"

/// What a cash period has moved. Money that left the drawer is negative, and cancelled sales are in no sum.
struct TotaisFechamento {
    PorEspecie<Currency> especies; ///< Cash is net of change.

    Currency vendas;
    Currency recebimentos;
    Currency sangrias;
    Currency suprimentos;
    Currency devolucoes; ///< Less those paid in store credit.
    Currency outros;     ///< The opening float among them.

    bool comIndicadores = false; ///< Whether the rest was worked out.
    Currency quantItens;
    int vendasValidas = 0;
    int vendasCanceladas = 0;
    Currency valorCancelado;
    int vendasNaoFinalizadas = 0;
    Currency valorNaoFinalizado;
};

/// The totals of the open cash period: of the fiscal printer's rows while it is in use, else of the others.
TotaisFechamento CalculaTotaisFechamento(Caixa& caixa);

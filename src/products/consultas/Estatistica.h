#pragma once

#include "platform/Banco.h"

/// What came in and went out in a month. Exits and sales are negative.
struct MovimentoDoMes {
    int mes = 0; ///< 0 for the whole year.
    Currency entradaAquisicao, entradaOperacional, compras;
    Currency saidaAquisicao, saidaOperacional;
    Currency vendas; ///< Less the returns.

    Currency total() const
    {
        return entradaAquisicao + entradaOperacional + compras + saidaAquisicao + saidaOperacional + vendas;
    }
};

struct EstatisticaDoProduto {
    EstatisticaDoProduto();

    std::vector<MovimentoDoMes> meses; ///< The twelve, then the year.
    Currency qtl, qtd;                 ///< Today's balances.
};

/// Of the current store, or of all when lists cover all.
EstatisticaDoProduto CalculaEstatistica(Banco& banco, int produto, int ano);

#pragma once

#include "platform/Banco.h"

/// The moment of the database that a month's tax file is made of.
class RetratoFiscal {
public:
    explicit RetratoFiscal(Banco& banco)
        : m_transacao(banco, Transacao::Modo::Retrato)
    {
        // Years of stock on a slow disk take longer than any screen may. With the usual price of a page, the planner
        // would read the books of all those years for one month's documents.
        banco.ExecutaSQL(
            "SELECT set_config('statement_timeout', '0', true), set_config('random_page_cost', '1.1', true)");
    }

private:
    Transacao m_transacao;
};

#pragma once

#include "fiscal_devices/tef/cappta/ClienteCappta.h"

/// Authenticates with the program folder's `autenticacao.xml`; false after telling the operator why not, and what it
/// leads to when it isn't to be tried again.
bool AutenticaCappta(Caixa& caixa, ClienteCappta& cliente, const QString& consequencia = {});

struct FimCappta {
    std::optional<cappta::Aprovada> aprovada;
    bool abandonada = false; ///< The cashier gave up waiting: the server may still approve it.
};

/// Follows an operation to its end, showing the server's messages and putting its questions to the cashier.
FimCappta IteraCappta(Caixa& caixa, ClienteCappta& cliente, DialogosTef& dialogos);

#pragma once

#include "platform/Banco.h"

/// How a till's latest job of some kind ended.
struct LogPdv {
    QString tipo;
    bool ok = false;
    int serie = 0;                                    ///< The NFC-e series, which tells the store's tills apart.
    std::optional<QDateTime> pendente = std::nullopt; ///< Since when the till's movement waits to be exported.
};

/// Replaces the till's row of `sys_pdvlog`. A failed job also leaves a marker on the support server, if it can.
void RegistraLogPdv(Banco& banco, const LogPdv& log);

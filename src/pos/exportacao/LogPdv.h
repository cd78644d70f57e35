#pragma once

#include "platform/Banco.h"

/// How a till's latest job of some kind ended.
struct LogPdv {
    QString tipo;
    bool ok = false;
    int caixa = 0;                                    ///< The till; 0 when it has no number.
    int serie = 0;                                    ///< Its NFC-e series.
    std::optional<QDateTime> pendente = std::nullopt; ///< Since when the till's movement waits to be exported.
    QList<int> numeros = {};                          ///< Of the till, as its movement has them: it may be a new one.
};

/// Replaces the till's row of `sys_pdvlog`, also where it still had another number. A failed job also leaves a marker
/// on the support server, if it can.
void RegistraLogPdv(Banco& banco, const LogPdv& log);

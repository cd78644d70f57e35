#pragma once

#include "platform/Banco.h"

/// The NFC-e that still need somebody: kept in contingency and never sent, or refused.
struct NotasPendentes {
    int quantas = 0;
    QDate desde; ///< The day of the oldest one's sale.

    /// "3 NFC-e pendentes desde 24/12/2026."; empty when there are none.
    QString texto() const;
};

struct FiltroDePendentes {
    QList<int> filiais;
    int serie = 0; ///< 0 for all.
    QDate inicio;  ///< Both limits are of the sale's date, and may be missing.
    QDate fim;
    bool recusadasRecentes = true; ///< Also those refused whose sale is less than two days old.
};

/// Leaves out the series of `SeriesForaNFCe`, and the trials that the tax files leave out.
NotasPendentes nfcePendentes(Banco& banco, const FiltroDePendentes& filtro);

/// The query of their `codvnd`, `serie`, `numero`, and their sale's `data` and `cancelado`.
Sql SqlNfcePendentes(const FiltroDePendentes& filtro);

#pragma once

#include "platform/Banco.h"

/// What a Sintegra file is to hold. It is the current store's.
struct OpcoesSintegra {
    QString arquivo;
    QDate inicio;
    QDate fim;
    int finalidade = 1; ///< 1 normal, 2 replaces the period's file, 3 adds to it.
    bool r50 = true;    ///< Invoices, and with them the transport documents of record 70.
    bool r54 = true;    ///< Their items.
    bool r60 = true;    ///< Z reductions.
    bool r60I = true;   ///< The items of each reduction's coupons.
    bool r60R = true;   ///< Coupon sales by month and product.
    bool r61 = true;    ///< Consumer invoices and NFC-e.
    bool r74 = false;   ///< The inventory.
    bool r75 = true;    ///< The products that the other records name.
    QString serieDoEcf; ///< Only that fiscal printer's coupons; empty for all.
};

/// Writes the file from one snapshot of the books, and beside it the list of parties for the accountant's program.
/// A failure is told, leaves neither file, and is thrown on.
void GeraSintegra(Banco& banco, const OpcoesSintegra& opcoes);

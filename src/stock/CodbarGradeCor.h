#pragma once

#include <QString>

// With grids on, each size and colour of a product has a barcode: a prefix, the three codes where the `Grd_` keys
// put them, and a check digit.

struct tEst_CodbarGradeCor {
    int codigo = 0; ///< The product; 0 when the text was no grid barcode.
    int grade = 0;
    int cor = 0;

    bool operator==(const tEst_CodbarGradeCor&) const = default;
};

/// Empty with grids off, or when a code has more digits than its place.
QString est_MontaCodBarGradeCor(const tEst_CodbarGradeCor& item);

tEst_CodbarGradeCor est_DecodificaCodBarGradeCor(const QString& texto);

/// For the start-up: warns when grids are on and the barcode has no place for the product.
void est_ConfereCodBarGradeCor();

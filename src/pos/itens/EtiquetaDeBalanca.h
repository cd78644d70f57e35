#pragma once

#include "devices/Balanca.h"

/// What the barcode printed by one of the shop's scales says.
struct EtiquetaDeBalanca {
    int produto = 0;
    int medida = 0;         ///< Cents, grams or pieces.
    bool emDinheiro = true; ///< The measure is the amount to pay.
};

/// Nothing for any other barcode, and in a shop that has no such scales.
std::optional<EtiquetaDeBalanca> LeEtiquetaDeBalanca(const ConfigBalanca& balanca, const QString& codigo);

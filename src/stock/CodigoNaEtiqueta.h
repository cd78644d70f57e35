#pragma once

#include <QString>

// The labels of the shop's scales, whose barcode holds the product's code and what it costs or weighs.

inline constexpr int digitosDaEtiqueta = 13;

/// Some of a label's digits, counted from 1.
struct TrechoDaEtiqueta {
    int primeira, ultima;

    int digitos() const { return ultima - primeira + 1; }
};

/// As `config.ini` has it; a position that it lacks, or that isn't one, is the usual.
TrechoDaEtiqueta TrechoConfigurado(const QString& primeira, const QString& ultima, const TrechoDaEtiqueta& usual);

inline constexpr TrechoDaEtiqueta trechoUsualDoCodigo{2, 5};

#pragma once

#include "platform/Currency.h"

#include <QList>

/// What the operator has given so far to the lots, or to the sizes and colours, that share a line's quantity.
Currency QtLancado(const auto& linhas)
{
    Currency total;
    for (const auto& linha : linhas)
        total += linha.quant;
    return total;
}

/// The rows that were given something.
template <class Parte>
QList<Parte> PartesLancadas(const auto& linhas)
{
    QList<Parte> partes;
    for (const Parte& linha : linhas) {
        if (linha.quant > 0)
            partes << linha;
    }
    return partes;
}

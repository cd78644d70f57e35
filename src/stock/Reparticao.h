#pragma once

#include "platform/Currency.h"

#include <QList>
#include <QString>

/// The end of a refusal for rows that don't add up to the line's quantity.
inline const QString comoRepartir = "\nDigite a quantidade em cada linha, até \"A Definir\" chegar a 0.";

/// What the operator has given so far to the lots, or to the sizes and colours, that share a line's quantity.
Currency QtLancado(const auto& linhas)
{
    Currency total;
    for (const auto& linha : linhas)
        total += linha.quant;
    return total;
}

/// What the rows have together, where one that is below zero takes nothing from the others.
template <class Linha>
Currency SomaDisponivel(const QList<Linha>& linhas, Currency Linha::*saldo)
{
    Currency total;
    for (const Linha& linha : linhas)
        total += std::max<Currency>(0, linha.*saldo);
    return total;
}

/// The row to take that much from: the first that has it, from the current one on, or else the one that has most.
int LinhaQueTem(const auto& linhas, int atual, Currency quant, auto quantia)
{
    for (int i = 0; i < linhas.size(); ++i) {
        if (const int indice = (atual + i) % int(linhas.size()); std::invoke(quantia, linhas[indice]) >= quant)
            return indice;
    }
    return int(std::ranges::max_element(linhas, {}, quantia) - linhas.begin());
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

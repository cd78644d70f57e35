#pragma once

#include "platform/Sql.h"

// What an operator changed in what a screen had read. Only that is written, so that saving it leaves alone whatever
// somebody else changed meanwhile.

/// The columns whose value is no longer the one that was read. Both lists name the same columns, in the same order.
Atribuicoes ColunasMudadas(const Atribuicoes& lidas, Atribuicoes editadas);

/// The rows of a short list, told apart by their member `chave`.
template <class Item, class Chave>
struct MudancasDaLista {
    QList<Chave> apagadas;      ///< Those that went away, and the former state of those that changed.
    std::vector<Item> gravadas; ///< Those that changed or came.

    MudancasDaLista(const auto& lidas, const auto& editadas, Chave Item::*chave)
    {
        for (const Item& lida : lidas) {
            if (std::ranges::find(editadas, lida) == std::ranges::end(editadas))
                apagadas << lida.*chave;
        }
        for (const Item& editada : editadas) {
            if (std::ranges::find(lidas, editada) == std::ranges::end(lidas))
                gravadas.push_back(editada);
        }
        // Somebody else may have added the same row.
        for (const Item& gravada : gravadas) {
            if (!apagadas.contains(gravada.*chave))
                apagadas << gravada.*chave;
        }
    }
};

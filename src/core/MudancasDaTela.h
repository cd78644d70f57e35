#pragma once

#include "core/Operador.h"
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
    QList<Chave> novas;         ///< Those of them that came.

    MudancasDaLista(const auto& lidas, const auto& editadas, Chave Item::*chave)
    {
        for (const Item& lida : lidas) {
            if (std::ranges::count(editadas, lida) < std::ranges::count(lidas, lida))
                apagadas << lida.*chave;
        }
        for (const Item& editada : editadas) {
            // Older rows may share a key, and go together: one that stays is written again.
            if (apagadas.contains(editada.*chave) || std::ranges::count(lidas, editada) == 0)
                gravadas.push_back(editada);
        }
        for (const Item& gravada : gravadas) {
            if (!apagadas.contains(gravada.*chave))
                novas << gravada.*chave;
        }
    }

    /// Ends the operation with that warning if somebody else added one of the new rows since the list was read.
    /// `atuais` is the list as it stands, read under its lock.
    void recusaRepetidas(const auto& atuais, Chave Item::*chave, const QString& aviso) const
    {
        if (std::ranges::any_of(atuais, [&](const Item& atual) { return novas.contains(atual.*chave); }))
            AbortaComMsg(aviso);
    }
};

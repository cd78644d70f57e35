#pragma once

#include "platform/Currency.h"

#include <QStringList>

/// One value for each payment species.
template <class T>
struct PorEspecie {
    T DN{}; ///< Cash.
    T TK{}; ///< Ticket.
    T CR{}; ///< Store credit.
    T CH{}; ///< Cheque.
    T CT{}; ///< Card.
    T CC{}; ///< On account.

    /// By the two-letter code; nothing for any other text.
    std::optional<T> de(QStringView especie) const
    {
        const std::pair<QStringView, const T&> valores[] = {{u"DN", DN}, {u"TK", TK}, {u"CR", CR},
                                                            {u"CH", CH}, {u"CT", CT}, {u"CC", CC}};
        for (const auto& [codigo, valor] : valores) {
            if (codigo == especie)
                return valor;
        }
        return std::nullopt;
    }
};

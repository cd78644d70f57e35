#pragma once

#include <QStringList>

#include <optional>

/// A means of payment, or another kind of amount, as `movpdv.especie` and the other tables store it.
namespace Especie {
inline const QString dinheiro = "DN", ticket = "TK", credito = "CR", cheque = "CH", cartao = "CT", carteira = "CC";

inline const QString troco = "TR";         ///< Change, as a negative amount.
inline const QString trocoCredito = "TC";  ///< The same, given as store credit.
inline const QString compreSaque = "CS";   ///< Cash paid out on a card.
inline const QString boleto = "BO";        ///< Agreed on in an order, and paid like any other instalment.
inline const QString fechamento = "FE";    ///< A closing at which nothing was counted.
inline const QString naoFinalizada = "NN"; ///< No amount: an unfinished sale, or a drawer opening.

/// What changes the cash in the drawer.
inline const QStringList doDinheiro{dinheiro, troco, compreSaque};

/// How many means of payment there are. For a new one, add its code above and raise this: the compiler then names every
/// table and order that lacks it.
inline constexpr std::size_t quantas = 6;

/// Every means of payment, in an order of the caller's own.
template <class... Especies>
QStringList todas(const Especies&... especies)
{
    static_assert(sizeof...(Especies) == quantas, "A means of payment is missing.");
    return {especies...};
}

/// The means of payment, in the order of the till's keys and of the members of `PorEspecie`.
inline const QStringList dePagamento = todas(dinheiro, ticket, credito, cheque, cartao, carteira);
} // namespace Especie

/// One value for each means of payment.
template <class T>
struct PorEspecie {
    T DN{}; ///< Cash.
    T TK{}; ///< Ticket.
    T CR{}; ///< Store credit.
    T CH{}; ///< Cheque.
    T CT{}; ///< Card.
    T CC{}; ///< On account.

    /// With a value given for each, in that order. Where none may be forgotten, use it in place of braces.
    template <class... Valores>
    static PorEspecie completo(Valores&&... valores)
    {
        static_assert(sizeof...(Valores) == Especie::quantas, "A means of payment is missing.");
        return {std::forward<Valores>(valores)...};
    }

    /// By the code of `Especie`; null for any other text.
    T* busca(const QString& especie)
    {
        T* const valores[] = {&DN, &TK, &CR, &CH, &CT, &CC};
        static_assert(std::size(valores) == Especie::quantas, "A means of payment is missing.");
        const qsizetype posicao = Especie::dePagamento.indexOf(especie);
        return posicao < 0 ? nullptr : valores[posicao];
    }

    std::optional<T> de(const QString& especie) const
    {
        PorEspecie copia = *this;
        const T* valor = copia.busca(especie);
        return valor ? std::optional(*valor) : std::nullopt;
    }
};

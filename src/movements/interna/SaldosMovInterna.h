#pragma once

#include "movements/interna/MovInterna.h"

/// Those of the products that are kept by lot.
QSet<int> controladosPorLote(Banco& banco, const QList<int>& produtos);

/// A line that, with the others on the same balance, takes more than there is.
struct ItemSemSaldo {
    qsizetype indice = 0; ///< Among the lines checked.
    ItemMovInterna item;
    Currency loja, deposito, saldo;
    Currency pedido; ///< What all lines take of the balance that is short.
};

/// Checks the lines, as the whole of that movement, against its store's balances before it posted anything. Only an
/// exit whose type asks for it is checked, and a product kept by lot never is.
QList<ItemSemSaldo> ItensSemSaldo(Banco& banco, const MovInterna& movimento, const ItensMovInterna& itens);

/// Ends the operation if any are short, naming each with what is asked of it in all.
void RecusaSemSaldo(const MovInterna& movimento, const QList<ItemSemSaldo>& faltas);

/// Whose lots a line moves: the store's ("L") or the deposit's ("D").
QString lugarDe(const MovInterna& movimento, const ItemMovInterna& item);

/// The lines, not posted yet, that lack their lot, or whose lot lacks their goods.
QSet<qsizetype> ItensComLoteFaltando(Banco& banco, const MovInterna& movimento);

/// What a saved movement has taken out of each lot of a product, in the store ("L") or the deposit ("D").
QMap<int, Currency> BaixadoDosLotes(Banco& banco, const MovInterna& movimento, int produto, const QString& lugar);

/// Lists the short lines. It answers the `indice` of those that the operator deleted.
struct TelaItensSemSaldo {
    using Resposta = QList<qsizetype>;
    QList<ItemSemSaldo> itens;
    QMap<int, QString> pontos;
};

/// Checks the stock of a movement with imported lines. When some are short the operator sees them and may delete them,
/// and the answer is false: the movement is to be finished again.
[[nodiscard]] bool validaItemImportacao(Banco& banco, MovInterna& movimento);

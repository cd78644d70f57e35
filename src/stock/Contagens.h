#pragma once

#include "core/Sessao.h"
#include "platform/Banco.h"

// What a count, a "BL" row of the ledger, says of goods that moved before it and were posted after it. The count saw
// them as they were, so it stands: beside the late row, `usp_AtuEstoque` writes another "BL" that takes back what the
// late one did to the balance. That one has the count's moment in `ocorrido`, where a count has none.

/// What is counted at one time: the store, the deposit or, with locations, one of them.
struct LugarDeContagem {
    QString tipo;   ///< "L" or "D".
    int local = -1; ///< -1 for none.
};

/// The place that a posting's `tipo` means. A wrong one ends the operation, and so does a deposit without the location
/// that `exigeLocal` asks for.
LugarDeContagem est_LugarDeContagem(const QString& tipo, bool exigeLocal);

/// A product in a posting's place.
struct ProdutoNoLugar {
    int codigo = 0;
    QString tipo;
};

/// Which of them were counted there since that moment, and when last.
using UltimasContagens = QMap<int, QDateTime>;
UltimasContagens est_ContadosDesde(Banco& banco, const QList<ProdutoNoLugar>& produtos, const QDateTime& momento,
                                   int filial = CodFilialAtual());

/// The products for a message, each on a line of its own with its last count.
QString est_NomesComContagem(Banco& banco, const UltimasContagens& contados);

/// Goods that moved on that day, and are posted after they were counted.
struct MovimentoJaContado {
    QString nome; ///< "a entrada"
    QDate dia;
    QString pergunta;            ///< Whether the counts saw them as they are now.
    QString seAlgumas;           ///< "Se só algumas estavam": what it is to answer No for one and Yes for another.
    bool chegadaIncerta = false; ///< Nobody knows on which day they came: No is preselected.
};

/// Asks that question; true where nothing was counted. Of a count on that very day only its hour tells which came
/// first, so there the answer preselected is No, which moves the stock.
[[nodiscard]] bool est_ContagensJaViram(Banco& banco, const UltimasContagens& contados,
                                        const MovimentoJaContado& movimento);

/// After `est_OcorreuEm`: the counts made since then did not have what is posted in the rest of the transaction.
void est_ForaDasContagens(Banco& banco);

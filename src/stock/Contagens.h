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

/// Which of them were counted there since that moment; in code order.
QList<int> est_ContadosDesde(Banco& banco, const QList<ProdutoNoLugar>& produtos, const QDateTime& momento,
                             int filial = CodFilialAtual());

/// After `est_OcorreuEm`: the counts made since then did not have what is posted in the rest of the transaction.
void est_ForaDasContagens(Banco& banco);

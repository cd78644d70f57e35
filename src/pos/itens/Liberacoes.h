#pragma once

#include "till_state/Caixa.h"

// Each ends the operation with a warning unless it is granted.

void ExigeLiberacaoDaVenda(Caixa& caixa, const QString& mensagem);

/// What a refusal at item entry leads to. Who asked for a discount thinks that only that was refused.
inline const QString itemNaoLancado = "O item não foi lançado.";
/// The same for an item being typed.
void ExigeLiberacaoDoItem(Caixa& caixa, const QString& mensagem);

/// A release that only a supervisor who holds a right may give.
struct LiberacaoComDireito {
    QString mensagem;
    QString direito;
    QString semDireito; ///< What one without the right is told.
    QString recusada = "Não foi possível atender a solicitação.";
};

/// Answers the supervisor's code.
int ExigeSupervisor(Caixa& caixa, const LiberacaoComDireito& liberacao);

/// The same, only in a shop that wants a supervisor for cancellations; otherwise 0. The sale goes on naming whoever
/// released something of it before.
int SupervisorDoCancelamento(Caixa& caixa, const LiberacaoComDireito& liberacao);

/// Why a sale is given up, as short as its movement rows keep it.
QString ExigeMotivo();
/// The same, only in a shop that wants a reason for cancellations; otherwise the usual one.
QString MotivoDoCancelamento(const Caixa& caixa, const QString& usual);

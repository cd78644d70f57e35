#pragma once

#include "till_state/Caixa.h"

// Each asks for a supervisor's code and password, on-line or off-line, with the register open or closed. Whoever
// releases becomes `caixa.venda.supervisor`; a refusal leaves it 0.

/// `impedimento` is an entry of the rights record, such as "SUPDEBBLOQ=N", that bars a supervisor from this release.
[[nodiscard]] bool LiberacaoSupervisor(Caixa& caixa, const QString& mensagem = {}, const QString& impedimento = {});
/// The same, ending the operation with a warning when it is refused.
void ExigeLiberacao(Caixa& caixa, const QString& mensagem);

/// A release that also covers the sale's credit, plan limits and discounts.
[[nodiscard]] bool LiberacaoSupervisorVenda(Caixa& caixa, const QString& mensagem = {});

/// Gives back a number of instalments that the plan allows, by itself or with a supervisor, who then covers the sale.
/// Any other ends the operation with a warning, which may add how to get them.
int VerificaParcelasPlano(Caixa& caixa, int parcelas, const QString& comoSeguir = {});

/// A release in which the supervisor types the item's price.
[[nodiscard]] std::optional<Currency> LiberacaoSupervisorComValor(Caixa& caixa, const QString& mensagem = {});

#pragma once

#include "till_state/Caixa.h"

/// Whether the sale is for a customer of the registry, rather than for nobody or an unregistered consumer.
bool ClienteCadastrado(int cliente);

/// What the sale takes of its customer's limit so far.
Currency ValorDaCompra(const EstadoVenda& venda);

/// Reads the customer's credit position into the sale and asks a supervisor for each thing wrong with it; off-line,
/// where debts are unknown, always. True when all were granted, and only then is the sale released.
[[nodiscard]] bool ChecaCreditoClientePDV(Caixa& caixa, int cliente, Currency valor);

/// Ends the operation, after the blinking notice, when the position last read is one that nobody may release.
void VerificaBloqueioCliente(Caixa& caixa, Currency valor);

/// The running check, before an amount is added to the subtotal; it also shows what is left of the limit. False when
/// a supervisor refused the amount.
[[nodiscard]] bool AtualizaCreditoVenda(Caixa& caixa, Currency valor);

/// Shows the customer's limit, and what a sale of that amount leaves of it, if the till knows what he owes.
void MostraLimiteDoCliente(Caixa& caixa, Currency valor);

/// The notice that a customer is refused, and why.
struct TelaAvisoLimiteExcedido {
    using Resposta = void;
    QString motivo;
};

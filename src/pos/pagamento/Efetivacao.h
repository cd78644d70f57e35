#pragma once

#include "till_state/Caixa.h"

enum class DestinoDoTroco { Dinheiro, Credito };

/// Cuts the store credit down to what the sale uses of it, then works out the change and shows it.
void CalculaTroco(Caixa& caixa);

/// Asks whether a cheque's change becomes store credit, where the shop offers that.
DestinoDoTroco AplicaTroco(const Caixa& caixa);

/// Turns the payment into the operation's rows, in place of those of any earlier attempt. It joins the caller's group
/// of writes, and the central transaction in which store credit is spent or given.
void EfetivaPagamento(Caixa& caixa, DestinoDoTroco troco = DestinoDoTroco::Dinheiro);

/// The change to hand over for the operation just saved: none when it became store credit.
Currency TrocoEmDinheiro(Caixa& caixa);

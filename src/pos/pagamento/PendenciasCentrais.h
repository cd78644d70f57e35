#pragma once

#include "finance/Credito.h"
#include "till_state/Caixa.h"

// A closing writes its off-line rows first and commits its central work last. When the program or the connection stops
// in between, the till cannot tell whether the server committed. So the rows carry a note, in `ultreg`, that is
// dropped after the commit; one left behind is settled as soon as the server answers:
//
// - a sale stands, and the store credit that it spent or gave is written if it is missing;
// - a receipt stands only while its rows do, and they are kept only when the server is known to have settled it.

/// Notes the operation just written, inside its group of writes and its central transaction. Nothing is noted for a
/// sale that neither spent nor gave store credit.
void AnotaPendenciaCentral(Caixa& caixa);
/// Drops the operation's note: it is known what the server did.
void ApagaPendenciaCentral(Caixa& caixa, int numero);

/// Whether the server settled the receipt noted last; nothing while that cannot be known.
std::optional<bool> RecebimentoEfetivado(Caixa& caixa);

/// Settles the notes left behind. It must run before each export, and does nothing off-line.
void AcertaPendenciasCentrais(Caixa& caixa);
/// The same where it can wait: a failure goes no further, and a busy server is not mentioned.
void TentaAcertarPendenciasCentrais(Caixa& caixa);

/// Writes again, inside the caller's transaction, what a sale's closing spent of store credit and the server lacks. The
/// sale must not have been exported: from then on its uses name its central number.
void RefazUsosDeCredito(Caixa& caixa, const VendaDbf& venda);
/// The same for the store credit that it gave as change.
void RefazCreditoDoTroco(Caixa& caixa, const VendaDbf& venda);

/// Takes back the receipt under way, which was already settled: its rows go, and its instalments are reopened now or
/// when the server next answers.
void AnulaRecebimento(Caixa& caixa);

/// The bank must not charge what the till's last receipt settled. For when nothing can undo that any more.
void CancelaBoletosDoRecebimento(Caixa& caixa);

/// The store credit that a "TC" row stands for.
NovoCredito CreditoDoTroco(const MovpdvDbf& troco, int cliente, int numeroInterno);

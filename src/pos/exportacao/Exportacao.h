#pragma once

#include "till_state/Caixa.h"

/// Whether the next customer may be waiting for the export to end. Then it gives a lock up sooner, begins no further
/// process once it has taken a moment, and leaves the rest to a later one. A sale that was annulled goes first.
enum class FilaNoCaixa { Nao, Sim };

/// Copies to the central database the Z reductions, the fiscal printer's documents and every sale, return, receipt and
/// cash operation that is not there yet, then purges what is old and confirmed. However often it is cut short and run
/// again, each is written once: a process goes in one transaction, and a later run confirms it on finding it there.
///
/// Off-line it does nothing, and says so when asked to refuse. A failure ends the run and is thrown on; so does a
/// lock that another workstation holds, which leaves the rest pending and is not shown here.
///
/// With customers in the queue, `esperada` is a sale that the cashier needs on the server before he can go on. It goes
/// first, and does not give up its locks sooner.
void ExportaMovimento(Caixa& caixa, bool recusaOffLine, FilaNoCaixa fila = FilaNoCaixa::Nao, int esperada = 0);

/// Whether an export has something to send.
bool HaPorExportar(Caixa& caixa);
/// Whether a movement row is yet to be sent. What an earlier export sent stays pending until it is confirmed, and does
/// not count.
bool PorExportar(Caixa& caixa, const MovpdvDbf& linha);

/// The window that tells the cashier that a process could not be exported.
struct TelaMsgErroExportacao {
    using Resposta = void;
    QString detalhe;
};

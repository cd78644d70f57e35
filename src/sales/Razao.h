#pragma once

#include "stock/Lancamento.h"

// A sale's rows in the stock ledger.

/// Whether each line of an order says which location it leaves.
bool PedeLocalDeBaixa();

/// The place to post to for the goods of a ledger row, from its `tipo` and its `locdep`.
QString LugarDoMovimento(const Linha& linha);

/// The entry, of that kind, that undoes a ledger row read with its `locdep`.
LancamentoEstoque EstornoDe(const Linha& linha, const QString& movto);

/// For each ledger row `r` that meets the condition, the "VE-" that puts its goods back where they came from.
QList<LancamentoEstoque> EstornosDe(Banco& banco, const Sql& condicao);

/// Cancels the ordered goods `n` of `estencomenda` that meet the condition, and gives their reserve back. Answers how
/// many there were.
int CancelaEncomendas(Banco& banco, const Sql& condicao, int supervisor);

/// Takes lines out of a stored sale: their goods come back, and both ledger rows of each are marked "RET".
/// A line already taken out is left alone.
void RetiraItensDaVenda(Banco& banco, const QList<qint64>& chavesPri, int codUser);

#pragma once

#include <QList>
#include <QString>

// The kinds of operation that change what an NF-e must state.

const QList<int>& CfopsDeDevolucao();
/// The warning for an invoice that mixes returns with other operations.
QString AvisoDeDevolucaoMista();
bool CfopSemPagamento(int cfop);
/// The destination state has no share of this operation's ICMS.
bool CfopSemPartilha(int cfop);
bool CfopDeCombustivel(int cfop);
/// A fuel whose withheld ICMS is passed on to the destination state.
bool CombustivelComRepasse(const QString& codigoAnp);

#pragma once

#include "platform/Currency.h"

#include <QList>
#include <QString>

// The kinds of operation that change what an NF-e must state.

const QList<int>& CfopsDeDevolucao();
/// The warning for an invoice that mixes returns with other operations.
QString AvisoDeDevolucaoMista();
bool CfopSemPagamento(int cfop);
/// Whether the destination state has a share of the item's ICMS, in a sale to one of its residents who pays none.
bool ItemComPartilha(int cfop, const QString& cst, bool simples);
/// Whether the operation is neither a return nor a shipment or the like. Three digits stand for every CFOP that ends in
/// them.
bool CfopDeVenda(int cfop);
/// The rate between states, which no goods mostly made abroad exceed, whatever the states: the code has their origin.
Currency AliquotaInterestadual(Currency aliquota, const QString& cst);
bool CfopDeCombustivel(int cfop);
/// A fuel whose withheld ICMS is passed on to the destination state.
bool CombustivelComRepasse(const QString& codigoAnp);

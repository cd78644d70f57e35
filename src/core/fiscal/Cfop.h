#pragma once

#include <QList>
#include <QString>

// What a CFOP means. Except where it says so, it is whole.

/// The last three digits of the CFOP of a sale that a fiscal coupon has already recorded.
inline constexpr int cfopDeCupom = 929;

/// Whether the goods are under tax substitution: the last three digits begin with 4, and may stand alone.
bool CfopDeSubstituicao(int cfop);
/// Whether goods bought for resale go back: a customer's in an entry, or else to their supplier. Three digits do.
bool CfopDevolveMercadoria(int cfop);
const QList<int>& CfopsDeDevolucao();
/// The last three digits of those by which a buyer gives back what he was going to sell or to produce with.
const QList<int>& CfopsDeCompraDevolvida();
/// The warning for an invoice that mixes returns with other operations.
QString AvisoDeDevolucaoMista();
bool CfopSemPagamento(int cfop);
/// Whether the destination state has a share of the item's ICMS, in a sale to one of its residents who pays none.
bool ItemComPartilha(int cfop, const QString& cst, bool simples);
/// Whether the operation is neither a return nor a shipment or the like. Three digits stand for every CFOP that ends in
/// them.
bool CfopDeVenda(int cfop);
bool CfopDeCombustivel(int cfop);
/// A fuel whose withheld ICMS is passed on to the destination state.
bool CombustivelComRepasse(const QString& codigoAnp);

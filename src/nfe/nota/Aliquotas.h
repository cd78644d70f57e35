#pragma once

#include "nfe/nota/ItemFaturado.h"

/// The ICMS rates of a product on its way from an invoice's issuer to its recipient, in percent.
struct AliquotasDoItem {
    Currency icms;    ///< Of the operation.
    Currency interna; ///< Of the recipient's state, which the substitution is worked out with.
    Currency fcp;
    Currency credito; ///< The ICMS credit that a store in the Simples Nacional passes on.
    Currency reducao; ///< Of the ICMS base.
    Currency mva;     ///< Of the substitution, by the product's fiscal rule.

    /// The operation's own rate under that tax code, which goods mostly made abroad have lower between states.
    Currency doCodigo(const QString& cst, const PartesDaNota& partes) const;
};

/// Of each product, in that order.
QList<AliquotasDoItem> AliquotasDosItens(Banco& banco, const QList<int>& produtos, const PartesDaNota& partes);

// A row for each product of `k (codigo)`, which stands before them in the FROM: the store's own or else, as always
// where costs are not kept by store, the one that serves every store.

/// `estcfop`.
Sql RegraFiscalDaLoja(int filial);
/// `esticmsinteruf`, for sales to that state.
Sql IcmsDaLojaParaUF(int filial, const QString& uf);

/// The rate of an item's substitution.
Currency AliquotaDaSt(const ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes);

/// Works the substitution out from the item's MVA.
void CalculaSt(ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes);

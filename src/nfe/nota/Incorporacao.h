#pragma once

#include "nfe/nota/ItemFaturado.h"

// The rows of an invoice that nobody types: those another screen hands over, and those of fiscal coupons.

/// Completes each item from the product's registry. Services and unknown products are left out; a product with no
/// PIS/COFINS table ends the operation.
ItensDaNota IncorporaItens(Banco& banco, const QList<tNfeItens>& pedidos, const PartesDaNota& partes);

/// A sale printed on a fiscal printer.
struct CupomReferenciado {
    int venda = 0;
    QString ecf; ///< The printer's serial number.
    QDate emissao;
    int coo = 0;
    Currency valor;
};

// These find the current store's coupons that are neither cancelled nor invoiced, oldest first, one row for each sale.

Resultado CuponsDoPeriodo(Banco& banco, int pessoa, QDate inicio, QDate fim);
/// The person's own, or those sold to nobody in particular.
Resultado CuponsDoCoo(Banco& banco, int pessoa, int coo);
CupomReferenciado CupomDaLinha(const Linha& linha);

/// One untaxed row for each product of those sales. Together they come to what the sales did.
ItensDaNota ItensDosCupons(Banco& banco, const QList<int>& vendas, const PartesDaNota& partes);

#pragma once

#include "core/fiscal/GeracaoNfe.h"

/// The last digits of the CFOP under which an invoice sells a product that no fiscal rule speaks of.
int CfopDaVendaDoProduto(const Linha& produto);

/// Opens the invoice form for one NF-e of those sales, which must be of one customer and not invoiced yet. Once
/// everything else has been checked, it cancels or voids their NFC-e; one that still stands ends the operation. Sales
/// that are left without a document are named.
void GeraNFeDeVendas(Banco& banco, const QList<int>& vendas);

/// Names those that stand with no coupon, no NF-e, and an NFC-e that was cancelled or voided.
void AvisaVendasSemDocumento(Banco& banco, const QList<int>& vendas);

#pragma once

#include "till_state/Caixa.h"

// What a sale leaves in the off-line store besides its movement rows. Each joins the caller's group of writes.

/// The sale's `venda` row, new or stored, with its customer, its sellers and its DAVs as they stand now.
VendaDbf CabecalhoDaVenda(Caixa& caixa);
/// The customer of a stored sale, as far as the till knows them.
tConsumidorFinal ClienteGravado(BaseOffLine& dmECF, const VendaDbf& venda);

/// What the sale's lines add up to, without those cancelled.
Currency SubtotalGravado(BaseOffLine& dmECF, int venda);

/// Writes the `venda` row as the sale stands now, creating it the first time. The sale must have its number.
void SalvaVenda(Caixa& caixa);

/// Sets each product's `basenfce`: its subtotal with its share of the sale's discount or surcharge. The share of the
/// services stays with them, and they get no base, which keeps them out of the NFC-e and the exit book.
/// Writes on each line, too, what the sale's document will say of its taxes.
void RateiaDescontoItensNFCe(Caixa& caixa);

/// One `receber` row for each cheque.
void GravaChequesReceber(Caixa& caixa);
/// One for each on-account instalment.
void GravaParcelasCarteira(Caixa& caixa);

/// Removes what an attempt to close wrote of the payment, and leaves the sale with its items and its "NN" row.
void ApagaPagamentoGravado(BaseOffLine& dmECF, int venda);

/// Leaves a file in `log/` with the sale's amounts, for support. Its own failure is shown and goes no further.
void GravaLogFalhaVenda(const Caixa& caixa, const QString& notificacao);

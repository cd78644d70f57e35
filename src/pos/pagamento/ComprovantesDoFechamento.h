#pragma once

#include "till_state/Caixa.h"

// What the closing offers to print for the operation under way, each after its question.

/// The receipt of a settlement: on the receipt printer, or as non-fiscal documents of the fiscal one.
void ImprimeReciboDeQuitacao(Caixa& caixa);
/// That receipt with the rows of the till's movement, whether printed for the first time or again.
void ImprimeQuitacao(Caixa& caixa, int movimento, int operacao);
void RegistraRecebimentoNoEcf(Caixa& caixa);
void OfereceComprovanteDePagamentoEcf(Caixa& caixa);

void OfereceDanfe(Caixa& caixa, class tNFCe& emissor);
/// The debit declaration of a sale that was to get an NFC-e, under its key when it did.
void OfereceDeclaracaoDeDebito(Caixa& caixa, bool comNota);
/// What is left of the store credit that paid, unless the sale's voucher was followed by it already.
void ImprimeSaldoDeCredito(Caixa& caixa);
/// The voucher of a sale without a fiscal document, and its debit declaration.
void OfereceComprovanteDeVenda(Caixa& caixa);
/// The debit declaration of a sale with a fiscal coupon.
void OfereceDeclaracaoNoEcf(Caixa& caixa);

void OfereceComprovanteDeEntrega(Caixa& caixa);
void OfereceComprovanteDeTroca(Caixa& caixa);
void OfereceComprovanteDeCozinha(Caixa& caixa);

/// The payment book, the duplicata and the boletos of a sale on account.
void OfereceDocumentosDeCobranca(Caixa& caixa);

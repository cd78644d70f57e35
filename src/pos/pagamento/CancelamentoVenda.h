#pragma once

#include "pos/Pdv.h"

/// The register of `ultreg` with the last sale that was cancelled unasked, by its own closing or on a return to idle.
/// Until it is exported, the server counts it in its customer's limit and store credit.
inline constexpr auto registroDaAnulada = "ANULADA";

enum class CartaoDaVenda { Cobrado, Desfeito };
/// What the customer gets back for a cancelled sale, and gives back, each after a line break.
QString AvisoDoEstorno(Caixa& caixa, int venda, CartaoDaVenda cartao = CartaoDaVenda::Cobrado);
/// The same for a sale that falls while it closes, when its change may still be in the drawer.
QString AvisoDaVendaDesfeita(Caixa& caixa, int venda, CartaoDaVenda cartao);

/// Cancels the sale closed last, with its fiscal coupon. Any other last movement, or a sale that the server
/// knows a return of, ends the operation with a warning.
bool CancelaUltimaVenda(Pdv& pdv);

/// Cancels a sale of the off-line store, its NFC-e first; the next export cancels it centrally. False, after telling
/// the operator, when the sale still stands.
bool CancelaVendaOffLine(Pdv& pdv, int venda, const QString& motivo);

/// The menu's "Cancelar Última Venda", with its release.
void SolicitaCancelamentoUltimaVenda(Pdv& pdv);

/// The transactions window's cancellation of an NFC-e: the release, the reason, the cancellation and the export. A
/// sale with a return is refused here too.
bool SolicitaCancelamentoNFCe(Pdv& pdv, int venda);

/// Cancels, without asking, a saved sale that cannot stand, with whatever it has of a fiscal document. False when a
/// valid document could not be cancelled, so that the sale stands after all.
[[nodiscard]] bool AnulaVenda(Pdv& pdv, int venda, const QString& motivo);

/// The same for a sale whose card payment was undone, telling the cashier how it went.
void CancelaVendaSemPagamento(Pdv& pdv, int venda);

/// At the start: names the sale whose NFC-e was being cancelled when the program stopped. It would stand with no note.
void AvisaCancelamentoInterrompido(Caixa& caixa);

/// For each return to idle: cancels the sale whose coupon the printer cancelled just before the program stopped.
void ConcluiCancelamentoInterrompido(Caixa& caixa);

/// Whether the sale's fiscal coupon was closed, and not cancelled since.
bool CupomEncerrado(BaseOffLine& dmECF, const MovpdvDbf& movimento);

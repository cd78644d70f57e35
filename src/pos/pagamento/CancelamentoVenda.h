#pragma once

#include "pos/Pdv.h"

/// Cancels the sale closed last, with its fiscal coupon. Any other last movement ends the operation with a warning.
bool CancelaUltimaVenda(Pdv& pdv);

/// Cancels a sale of the off-line store, its NFC-e first; the next export cancels it centrally. False, after telling
/// the operator, when the sale still stands.
bool CancelaVendaOffLine(Pdv& pdv, int venda, const QString& motivo);

/// The menu's "Cancelar Última Venda", with its release.
void SolicitaCancelamentoUltimaVenda(Pdv& pdv);

/// The transactions window's cancellation of an NFC-e: the release, the reason, the cancellation and the export.
bool SolicitaCancelamentoNFCe(Pdv& pdv, int venda);

/// Cancels, without asking, a sale whose card payment was undone, and says so.
void CancelaVendaSemPagamento(Pdv& pdv, int venda);

#pragma once

#include "fiscal_devices/paf/Periodo.h"
#include "platform/Banco.h"

// Sealing a central fiscal row gives it its check code, which tells a change, and its shadow in `regr`, which tells an
// insertion or a deletion. Write the rows, then seal them in the same transaction. Sealing again doubles nothing.

void SelaEcf(Banco& banco, int ecfcod);

/// After inserting or updating a row of `fc_ecfops`.
void SelaDocumentoEcf(Banco& banco, int ecfcod, int coo);

/// After a sale's `venda`, `vendai` and `movpdv` rows are written and `fc_ecfops.codvnd` names it, and again after its
/// cancellation. An item without `unidade` takes its product's. It does nothing for a sale without a coupon.
void SelaVendaEcf(Banco& banco, int venda);

/// After a reduction's `fc_regs`, `fc_regsecf` and `fc_regsi` rows are written.
void SelaReducaoZ(Banco& banco, int codigo);

// The check code that a row should have. Each takes the columns of its table under their own names.
QString AssinaturaDoEcf(const Linha& fc_ecf);
QString AssinaturaDoDocumento(const Linha& fc_ecfops);
QString AssinaturaDaVenda(const Linha& venda);
QString AssinaturaDoItem(const Linha& vendai);
QString AssinaturaDaReducao(const Linha& fc_regsComFc_regsecf);
QString AssinaturaDoTotalizador(const Linha& fc_regsi);

/// Whether the printer's row is missing or fails its check code.
bool EcfAlteradoPaf(Banco& banco, int ecfcod);

/// Whether a fiscal row of the printer and period lacks its shadow, or a shadow its row.
bool HaAlteracaoManualPaf(Banco& banco, int ecfcod, const PeriodoPaf& periodo);

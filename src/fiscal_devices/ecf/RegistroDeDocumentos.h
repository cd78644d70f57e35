#pragma once

#include "till_state/Caixa.h"

// The register, `ecfop`, has a row for each document of the fiscal printer: "RV" coupon, "CC" linked receipt,
// "RG" management report, "CN" non-fiscal receipt, "LX" X reading, "NC" cancellation. A row without a date is a
// document that was never finished.

/// Records the printer's current document, once, and makes it `CooDocumentoAtual`. True without a printer in use.
bool RegistraDocumentoEcfOp(Caixa& caixa, const QString& tipo, const QString& transf = "0");

enum class TipoDoDocumento { Mantem, Cancela };

/// Stamps a document as finished and still to be exported, and clears `CooDocumentoAtual`. False when it has no row.
bool GravaDataHoraDocumentoEcfOp(Caixa& caixa, int coo, TipoDoDocumento tipo = TipoDoDocumento::Mantem);

/// Both of the above, for a document that the printer issues in one command, such as a cash in or cash out.
void RegistraDocumentoEncerrado(Caixa& caixa, const QString& tipo);

/// The type of a document of this printer; empty when it has no row.
QString PegaMovtoEcfOp(Caixa& caixa, int coo);

/// The non-fiscal receipt for what one species paid of a settlement; nothing for an amount of 0 or less.
/// A refusal of the printer is shown and ends the operation.
void RecebimentoNaoFiscalEspecie(Caixa& caixa, const QString& especie, Currency valor);

bool LeituraXEcf(Caixa& caixa);

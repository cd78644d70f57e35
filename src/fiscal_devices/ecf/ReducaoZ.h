#pragma once

#include "till_state/Caixa.h"

/// Closes the fiscal day on the printer and collects it; the terminal is then for queries only, unless that was an
/// earlier day. The caller has asked the operator and checked the auxiliary file. A refusal of the printer is shown and
/// ends the operation.
void EmiteReducaoZ(Caixa& caixa);

/// Takes the last reduction from the printer and writes the movement file of each reduction that lacks one; off-line
/// those wait for a later run. A failure is shown, and passed on only to user 1.
void ProcessaUltimaReducaoZ(Caixa& caixa);

/// The program folder's `reduc_*.txt`, oldest first.
QStringList ArquivosDeReducaoZ();

QString LeChaveReducaoZ(const QString& arquivo, const QString& chave);

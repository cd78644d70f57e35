#pragma once

#include "platform/Banco.h"

/// What a correction letter may and may not correct, in the law's words.
extern const QString condicoesDeUsoDaCCe;

/// An invoice as the letter's dialog shows it: `numero`, `emissao`, `nome`, `totnf`, `nfe_key`, and the `xcorrecao` of
/// its latest letter.
Linha NotaParaCCe(Banco& banco, int nota);

/// Sends a correction letter; one that the authority accepts is stored and previewed. Answers whether it was.
bool EnviaCCe(Banco& banco, int nota, const QString& correcao);

/// Previews the invoice's latest letter.
void ImprimeUltimaCCe(Banco& banco, int nota);

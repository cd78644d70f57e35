#pragma once

#include "till_state/Caixa.h"

// `ecf_uso.ini`, the auxiliary file, ties this installation to one printer and to its grand total.

/// Empty when missing.
QString LeGravaIniUsoEcf(const QString& chave);
void LeGravaIniUsoEcf(const QString& chave, const QString& valor);

/// Whether the printer answers and is the one in the file, starting it first when it is not available. Whatever is
/// wrong is shown, and a mismatch leaves the terminal for queries only. The grand total is compared at a sale's first
/// item and at its end.
[[nodiscard]] bool VerificaArquivoAuxiliarEcf(Caixa& caixa, bool comGrandeTotal);

/// Whether a grand total that differs from the stored one may be taken: only when the central database knows the
/// printer's last Z reduction.
bool RecompoeArquivoAuxiliar(Caixa& caixa);

/// Stores the grand total, grown by the amount; 0 reads it from the printer.
void AtualizaGtEcf(Caixa& caixa, Currency valor = 0);

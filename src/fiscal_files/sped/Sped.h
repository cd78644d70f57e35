#pragma once

#include "platform/Banco.h"

/// What a SPED file is to hold: the current store's EFD ICMS/IPI, or the whole company's EFD-Contribuições.
struct OpcoesSped {
    QString arquivo;
    QDate inicio;
    QDate fim;
    bool Contribuicoes = false;
    int finalidade = 0; ///< 0 the period's first file, 1 replaces it.
    QString perfil = "A";
    int motivoDoInventario = 0; ///< 0 for no inventory; 1 takes that of the last 31 December, 2 to 5 the period's end.
    bool ModoPaf = false;       ///< For the fiscal menu, which leaves the utility bills out.
    QString SerialEcf;          ///< With `ModoPaf`, only that fiscal printer's coupons; empty for all.
    bool modelo = false;        ///< A sample: without carried credits, reversals, FECP and cards.
    bool RelPisCof = false;     ///< Also writes the PIS/COFINS summary.
    QString ArquivoRelPisCof;
};

/// Warns and ends the operation when the period starts after today or after its own end.
void ConferePeriodoDoSped(QDate inicio, QDate fim);

/// Writes the file from one snapshot of the database. NFC-e that do not add up, and products sold whose
/// PIS/COFINS can't be declared, are answered, and listed in `ArquivoDeErrosDoSped`; any other failure is thrown.
/// Neither leaves a file.
[[nodiscard]] QStringList GeraSped(Banco& banco, const OpcoesSped& opcoes);

QString ArquivoDeErrosDoSped();

#pragma once

#include <QDate>
#include <QString>

// Punctuation is ignored. A number of equal digits is invalid.
bool ValidaCPF(const QString& texto);
bool ValidaCNPJ(const QString& texto);
bool ValidaCPFCNPJ(const QString& texto);

/// "999.999.999-99" or "99.999.999/9999-99"; a text with any other count of digits is left as it is.
QString FormataCPFCNPJ(const QString& texto);
/// "99.999-999"; a text without 8 digits is left as it is.
QString FormataCEP(const QString& texto);

/// The modulo-10 digit that ends a GTIN beginning with these digits.
int digitoVerificadorEan(QStringView digitos);
QString CompletaDigitoEan(const QString& digitos);
/// A GTIN of 8, 12, 13 or 14 digits with its check digit right; the two longer ones must be Brazilian (789, 790).
bool ValidaEan(const QString& codigo);

/// The digits weighted from the right by 2, 3... up to the greatest weight and round again, summed, modulo 11.
int RestoModulo11(QStringView digitos, int maiorPeso = 9);
/// The usual check digit on that remainder: 11 less it, or 0 when it is 0 or 1.
int DigitoModulo11(QStringView digitos, int maiorPeso = 9);

/// Whole years lived until today.
int CalculaIdade(QDate nascimento);

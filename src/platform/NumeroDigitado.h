#pragma once

#include "platform/Currency.h"

#include <QString>

/// Takes the points out of a number as people type it, and leaves a comma before its decimals. A point separates
/// thousands before a comma, and before exactly three digits where fewer than three decimals fit. Elsewhere, and after
/// zeros alone, it starts the decimals.
QString ComVirgula(QString numero, int decimais);

/// The first number of a text such as "R$ 500.00" or "30 dias", as `ComVirgula` leaves it; empty without one.
QString NumeroNoTexto(const QString& texto, int decimais);
/// Its whole part: 3 in "3 ; frente", and 0 without a number.
int InteiroNoTexto(const QString& texto);

// Numbers in a file that another program or device wrote. Nothing when the text is no such number, and neither has a
// sign.

/// A point starts the decimals, as a comma does, except before a comma. More than 999.999,999 is a barcode that was
/// scanned into the quantity's column, and no quantity.
std::optional<Currency> QuantidadeDeArquivo(const QString& texto);
/// It reads as if typed.
std::optional<Currency> PrecoDeArquivo(const QString& texto);

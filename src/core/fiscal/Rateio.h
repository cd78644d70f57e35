#pragma once

#include "platform/Currency.h"

#include <QList>

/// Spreads a surcharge, or a discount when negative, over a document's lines in proportion to their values. The shares
/// are in cents, have the amount's sign and add up to it: the last line takes the remainder. What of a discount the
/// last line cannot hold goes to the ones before it.
QList<Currency> RateiaPelasLinhas(Currency valor, const QList<Currency>& linhas);

/// Spreads the amount by rounding the running total, so that no line is more than a cent from its exact share. Lines
/// that add up to nothing get nothing.
QList<Currency> RateiaPeloAcumulado(Currency valor, const QList<Currency>& linhas);

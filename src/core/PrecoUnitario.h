#pragma once

#include "platform/Currency.h"

/// How many decimals show what one costs: two, or four for one below 0,10 that isn't whole cents, as a screw's.
int CasasDoUnitario(Currency unitario);
QString TextoDoUnitario(Currency unitario);

/// The decimals of a list's column that has such prices.
inline constexpr int decimaisDeUnitario = -2;

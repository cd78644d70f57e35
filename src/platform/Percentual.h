#pragma once

#include "platform/Currency.h"

/// A percentage of an amount, in cents.
inline Currency Percentual(Currency base, Currency aliquota)
{
    return RoundToCurr(2, base * aliquota / 100);
}

#pragma once

#include <QString>

/// Takes the points out of a number as people type it, and leaves a comma before its decimals. A point separates
/// thousands before a comma, and before exactly three digits where fewer than three decimals fit. Elsewhere it starts
/// the decimals. For what comes from a file, where a point always separates thousands, use `TentaStrToCurr` alone.
QString ComVirgula(QString numero, int decimais);

#pragma once

#include <QString>

/// A state's IBGE code, by its two capitals. An unknown state gives a warning and 0.
int CodigoIbgeUF(const QString& uf);

/// An unknown code gives a warning and an empty text.
QString UFDoCodigoIbge(int codigo);

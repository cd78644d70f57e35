#pragma once

#include "platform/Banco.h"

/// With grids on, those of the products that are kept by size.
QSet<int> est_ProdutosComGrades(Banco& banco, const QList<int>& produtos);

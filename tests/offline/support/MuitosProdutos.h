#pragma once

#include "offline/BaseOffLine.h"

/// Replaces the off-line product table by one with that many products, each at 9,90, without a database.
void CadastraProdutosOffLine(BaseOffLine& base, int quantos);

QString CodigoDeBarrasDeTeste(int produto);

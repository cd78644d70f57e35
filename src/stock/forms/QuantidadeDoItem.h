#pragma once

#include "core/forms/Edits.h"

struct b_CheckCadEstoque;

/// The decimals of a quantity that is bought, counted, moved or used. What a subgroup only sells whole may lie opened
/// on the shelf, so it keeps two, with which a point still separates thousands.
int DecimaisNoEstoque(const b_CheckCadEstoque& produto);

/// Has the entry take such a quantity of that product. A fraction typed for another product does not stay hidden.
void AjustaAoProduto(TEditNum* quant, int produto);

#pragma once

#include "core/forms/Edits.h"

/// Has the entry take a quantity of that product: whole, and with a point for the thousands, where it is sold whole. A
/// fraction typed for another product does not stay hidden.
void AjustaAoProduto(TEditNum* quant, int produto);

#pragma once

#include "core/forms/Edits.h"
#include "stock/EmbalagemLida.h"

/// Puts the product's code in place of the barcode, or size's label, that was read into the field, and answers a name
/// that stands there instead, for `SQL_Browser` to search. `embalagem` gets the package read, if one was.
QString CodigoDoProdutoLido(TAlignEdit* campo, EmbalagemLida* embalagem = nullptr);

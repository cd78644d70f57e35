#pragma once

#include "core/forms/Edits.h"
#include "stock/EmbalagemLida.h"

/// Puts the product's code in place of the barcode, or size's label, that was read into the field. Answers the name to
/// give `SQL_Browser`, whose list opens for one that was typed, and for a product that the screen doesn't admit.
/// `embalagem` gets the package read, if one was.
QString CodigoDoProdutoLido(TAlignEdit* campo, EmbalagemLida* embalagem = nullptr);

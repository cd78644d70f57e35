#pragma once

#include "pos/itens/Identificacao.h"
#include "stock/ProdutoAtual.h"

/// Ends the operation with a warning for a quantity that nobody can have meant.
void ConfereQuantidade(Currency quant);

/// What refuses goods without a price. The till's copy may be older than the register, where it then has one: the way
/// out is told only to who sells from that copy.
QString MercadoriaSemPreco(const QString& seForNovo);

/// How much of the product, in its own unit, the line sells: what was typed, what its label says or what the scale
/// weighs. One that the product does not allow, or that needed a release and got none, ends the operation.
Currency QuantidadeDoItem(Pdv& pdv, const ItemIdentificado& item, const ItemDigitado& digitado);

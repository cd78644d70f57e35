#pragma once

#include "sales/Descontos.h"
#include "stock/ProdutoAtual.h"

// The rules of a DAV while a seller enters it.

/// What a DAV that is changed proposes in place of a validity that has passed. Where its goods have other prices today,
/// it asks whether they count.
void RenovaValidade(Banco& banco, tve_Venda& dav);
/// A stored DAV made into a new, open one that will replace it.
tve_Venda ReplicaDoDav(Banco& banco, tve_Venda dav);

/// Asks the size, colour and lot that the product needs, checks its stock as the DAV's operation says, and adds the
/// line. Answers its index; a refusal ends the operation and leaves no lot counted as taken.
int IncluiItemNoDav(Banco& banco, tve_Venda& dav, b_CheckCadEstoque produto, const ValoresDoItem& valores);

/// A line as the entry lists it.
struct ItemDoDav {
    tve_Itens item;
    QString codAux1;
    QString local; ///< The product's shelf.

    /// With its size and colour, the start of its note, and whether it was cancelled.
    QString descricao() const;
};

ItemDoDav DescreveItemDoDav(Banco& banco, const tve_Itens& item);

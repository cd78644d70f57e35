#pragma once

#include "pos/Pdv.h"
#include "pos/itens/Catalogo.h"
#include "pos/itens/EtiquetaDeBalanca.h"
#include "pos/itens/TelasDeItens.h"

struct ItemIdentificado {
    ProdutoDoCaixa produto;
    GradeCorDoItem gradeCor;
    std::optional<EtiquetaDeBalanca> etiqueta;
};

/// The product that a code, a barcode, a grid barcode or a scale's label names. Part of a name, or no text at all,
/// opens the product list. Nothing when there is none, which the cashier is told, or when the list is given up. With
/// nothing typed, `teclaDaLista` opens that list.
std::optional<ItemIdentificado> IdentificaItemPDV(Pdv& pdv, const QString& texto, const QString& teclaDaLista);

/// Asks the size and colour of a product that is kept by them and came without; false when the cashier gives up.
[[nodiscard]] bool CompletaGradeCor(Caixa& caixa, ItemIdentificado& item);

/// The sizes and colours that the central stock has for a product.
QList<GradeCorDoItem> ReferenciasDoProduto(Banco& banco, int produto);

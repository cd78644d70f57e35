#pragma once

#include "core/Telas.h"

// The screens and prints of the labels area that the menu and other areas ask for.

/// Asks which kind of label is wanted, then opens the label form.
using TelaMenuEtiquetas = TelaDoMenu<struct MenuEtiquetas>;

/// The label form, holding one label of that product.
struct TelaEtiquetaDoProduto {
    using Resposta = void;
    int produto = 0;
};

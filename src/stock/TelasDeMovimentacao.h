#pragma once

#include "core/Telas.h"

// The screens of the movements area that the menu and other areas ask for.

/// A stored document by its number, or the entry of new ones with 0.
template <class Documento>
struct TelaDeDocumentoDeEstoque {
    using Resposta = void;
    int numero = 0;
};

using TelaMovInterna = TelaDeDocumentoDeEstoque<struct DocumentoMovInterna>;
using TelaOrdemProducao = TelaDeDocumentoDeEstoque<struct DocumentoOrdemProducao>;
using TelaConsignacao = TelaDeDocumentoDeEstoque<struct DocumentoConsignacao>;
using TelaTransferencia = TelaDeDocumentoDeEstoque<struct DocumentoTransferencia>;
/// A carcass turned into cuts.
using TelaMovAbate = TelaDeDocumentoDeEstoque<struct DocumentoAbate>;

using TelaAbreMovInterna = TelaDoMenu<struct MenuAbreMovInterna>;

/// The count of a product; with 0 the operator chooses it.
struct TelaBalanco {
    using Resposta = void;
    int produto = 0;
};

/// What a product is made of.
struct TelaComposicao {
    using Resposta = void;
    int produto = 0;
};

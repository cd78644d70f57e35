#pragma once

#include "core/Filial.h"

/// An address for a paper, where any part may be missing. A house number of 0 is none.
struct EnderecoImpresso {
    QString rua;
    QString numero;
    QString complem;
    QString bairro;
    QString cidade;
    QString uf;
    QString cep;

    /// As the paper's model has it, such as "{rua} Nº {numero} - {bairro}". A part that is missing takes the text
    /// before it along, and nothing begins with a separator.
    QString texto(const QString& modelo) const;
};

EnderecoImpresso EnderecoDe(const tContribuinte& loja);
EnderecoImpresso EnderecoDe(const tMdlFilial& loja);
/// From those of the columns `endereco`, `numero`, `complem`, `bairro`, `cidade`, `uf` and `cep` that the row has.
EnderecoImpresso EnderecoDe(const Linha& pessoa);

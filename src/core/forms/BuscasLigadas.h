#pragma once

#include "core/forms/FormConsulta.h"

/// A code of a record, with what is shown beside it.
struct BuscaLigada {
    TabelaDeDados tabela;
    DestinosDeBusca destinos;
};

/// `PreencheBusca` of each, waiting for the server once.
void PreencheBuscas(const std::vector<BuscaLigada>& buscas);

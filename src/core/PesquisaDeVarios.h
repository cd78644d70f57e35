#pragma once

#include "core/Pesquisa.h"

/// A row to look up by what was typed, as `PesquisaRegistro` does.
struct RegistroProcurado {
    TabelaDeDados tabela;
    QString coluna;
    QString valor;
    Sql filtro;
};

/// What `PesquisaRegistro` finds for each, waiting for the server once.
std::vector<std::optional<Linha>> PesquisaRegistros(Banco& banco, const std::vector<RegistroProcurado>& procurados);

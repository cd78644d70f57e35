#pragma once

#include "platform/Sql.h"
#include "platform/dbase/ColunaDbf.h"

/// A reference table: one that the package may hold, and that installing it replaces.
struct TabelaDoPacote {
    QString nome;
    const ColunasDbf& colunas;
    /// Its rows in the central database as one store sees them, with a column for each of its own.
    std::function<Sql(int filial)> consulta;

    QString nomeDoArquivo() const { return nome + ".dbf"; }
};

const std::vector<TabelaDoPacote>& TabelasDoPacote();

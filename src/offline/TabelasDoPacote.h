#pragma once

#include "platform/Banco.h"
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

/// The current store's rows of a table in the central database, or those of one code, in the package's order.
Resultado AbreTabelaDoPacote(Banco& banco, const QString& nome, std::optional<int> codigo = {});

/// A central value as the till's copy holds it.
ValorDbf ValorCentral(const Celula& celula, const ColunaDbf& coluna);
/// Fills a row of the copy from one of the table's query.
void CopiaLinhaCentral(const Linha& central, const ColunasDbf& colunas, LinhaDbf& linha);

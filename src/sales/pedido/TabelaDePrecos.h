#pragma once

#include "core/Campos.h"
#include "platform/Banco.h"

// Every active product's price in every price table, side by side.

struct FiltroDaTabela {
    enum class Por { Nenhum, Grupo, Subgrupo, Codigo, Descricao, Fornecedor };
    enum class Saldo { Geral, Positivo, Negativo };

    Por por = Por::Nenhum;
    int codigo = 0;
    QString descricao; ///< The start of the name.
    Saldo saldo = Saldo::Geral;
    bool alterados = false; ///< Only products whose own price in some table differs from their sale price.
    bool comSaldo = false;
};

/// A row for each product, by name, with a column "plvnd_" + code for each table.
Resultado TabelaDePrecos(Banco& banco, const FiltroDaTabela& filtro);
/// Names the columns of the price tables, and hides those that only serve to filter.
void DescreveTabelaDePrecos(Banco& banco, DescricoesDeCampos& campos);
/// A condition on `cliente`.
Sql FornecedoresEFabricantes();

enum class GrupoDaTabela { Subgrupo, Fornecedor };
/// Previews the table in groups. By supplier, a product comes under its supplier and under its maker.
void RelatTabelaDePrecos(Banco& banco, const FiltroDaTabela& filtro, GrupoDaTabela grupo, const QString& titulo);

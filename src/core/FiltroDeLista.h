#pragma once

#include "core/Tabelas.h"
#include "platform/Banco.h"

/// An entry of a list's "Filtro:": what it asks the operator for, and which rows it then finds.
struct FiltroDeLista {
    enum class Pede { Nada, Codigo, Valores, Texto, Opcao };

    QString titulo;
    Pede pede = Pede::Nada;
    /// A condition on the list's query, where `$1` is what was typed, or `$1` and `$2` are the two values. Values of
    /// its own follow them.
    Sql condicao;

    std::optional<TabelaDeDados> tabela; ///< Where the code is looked up.
    Sql restricao;                       ///< Which of the table's rows are offered.
    QString colunaDoNome = "nome";
    QString (*nomeDoCodigo)(Banco& banco, int codigo) = nullptr; ///< For a table with no such column.
    Sql (*condicaoDoTexto)(const QString& texto) = nullptr;      ///< In place of the condition, for a name.
    bool porItem = false; ///< It finds documents by one line, and their amounts have the others too.
};

using FiltrosDeLista = std::vector<FiltroDeLista>;

/// A filter as the operator filled it in.
struct FiltroEscolhido {
    FiltroDeLista filtro;
    int codigo = 0; ///< Or the option.
    QString texto;
    Currency valorInicial;
    Currency valorFinal;

    /// The filter's condition with these values.
    Sql condicao() const;
};

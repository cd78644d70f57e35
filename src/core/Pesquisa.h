#pragma once

#include "core/Campos.h"
#include "core/Tabelas.h"
#include "platform/Banco.h"

/// The row whose column equals what was typed, case ignored, among those that meet the filter.
std::optional<Linha> PesquisaRegistro(Banco& banco, const TabelaDeDados& tabela, const QString& coluna,
                                      const QString& valor, const Sql& filtro = {});

/// What the operator asks of a list.
struct PedidoDeBusca {
    QString coluna;
    /// A text column must hold each of its words; a number or a date must equal it. Empty finds every row.
    QString texto;
    QString ordem; ///< A column; empty for the list's own order.
    bool decrescente = false;
};

/// The rows that a lookup offers, read a page at a time.
struct FonteDeConsulta {
    QString tabela; ///< Whose saved columns and colour rules apply; may be empty.
    DescricoesDeCampos campos;
    QString colunaDeBusca;
    std::function<std::vector<Linha>(const PedidoDeBusca& pedido, int inicio, int limite)> pagina;
};

/// The rows of a table that meet the filter.
FonteDeConsulta ConsultaDaTabela(Banco& banco, const TabelaDeDados& tabela, const Sql& filtro = {});

/// The rows of a query already made.
FonteDeConsulta ConsultaDoResultado(const Resultado& resultado, DescricoesDeCampos campos);

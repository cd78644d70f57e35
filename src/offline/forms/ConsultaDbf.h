#pragma once

#include "platform/dbase/TabelaDbf.h"

class QWidget;

/// A column of an off-line table and the entry or label that shows it; with no control, only the column is named.
struct CampoNaTela {
    QString coluna;
    QWidget* controle = nullptr;
};

using CamposNaTela = std::vector<CampoNaTela>;

/// The place of the row picked among those given, after filling the controls from it. Esc picks none and fills nothing.
std::optional<int> EscolheRegistroDbf(ArquivoDbf& tabela, const std::vector<int>& registros,
                                      const CamposNaTela& campos);
/// The same for the row whose first field has that value. When there is none, the operator is told and picks. A name
/// typed in the place of a code leaves those who have it to pick from, and picks none when nobody does.
std::optional<int> PesquisaRegistroDbf(ArquivoDbf& tabela, const QString& valor, const CamposNaTela& campos);

/// Lets the operator pick a row of the table.
template <class L>
std::optional<L> ConsultaDbf(TabelaDbf<L>& tabela, const CamposNaTela& campos = {})
{
    return tabela.linha(EscolheRegistroDbf(tabela, tabela.registros(), campos));
}

/// Lets the operator pick one of these rows, which were read from the table.
template <class L>
std::optional<L> ConsultaDbfEntre(TabelaDbf<L>& tabela, const std::vector<L>& linhas, const CamposNaTela& campos = {})
{
    const auto registros = linhas | std::views::transform(&L::registro);
    return tabela.linha(EscolheRegistroDbf(tabela, {registros.begin(), registros.end()}, campos));
}

/// What a code entry does when it is left:
///
///     PesquisaDbf(base.cor, edtCor->texto(), {{"CODIGO", edtCor}, {"NOME", edtCorNome}});
template <class L>
std::optional<L> PesquisaDbf(TabelaDbf<L>& tabela, const QString& valor, const CamposNaTela& campos)
{
    return tabela.linha(PesquisaRegistroDbf(tabela, valor, campos));
}

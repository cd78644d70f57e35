#pragma once

#include "offline/TabelasDoPacote.h"
#include "till_state/Modo.h"

/// The rows of a reference table, or those of one code, from wherever the till reads it now: the central database or
/// its own copy. Customers and products take more than their row, and have readers of their own.
///
///     for (const EstsitDbf& situacao : LinhasDoCadastro(caixa, caixa.dmECF.estsit, produto))
template <class L>
std::vector<L> LinhasDoCadastro(Caixa& caixa, TabelaDbf<L>& copia, std::optional<int> codigo = {})
{
    if (UsaBaseOffLine())
        return codigo ? copia.onde(&L::codigo, *codigo) : copia.todas();
    std::vector<L> linhas;
    for (const Linha& central : AbreTabelaDoPacote(caixa.banco, copia.nome(), codigo))
        CopiaLinhaCentral(central, L::colunas(), linhas.emplace_back());
    return linhas;
}

/// The first row of that code.
template <class L>
std::optional<L> LinhaDoCadastro(Caixa& caixa, TabelaDbf<L>& copia, int codigo)
{
    const std::vector<L> linhas = LinhasDoCadastro(caixa, copia, codigo);
    return linhas.empty() ? std::nullopt : std::optional(linhas.front());
}

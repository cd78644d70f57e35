#pragma once

#include "platform/dbase/ArquivoDbf.h"

/// A table of typed rows. Rows are values: read one, change it, hand it back. Any column serves as a key:
///
///     if (auto venda = vendas.localiza(&VendaDbf::codigo, 12)) {
///         venda->troco = 5_rs;
///         vendas.grava(*venda);
///     }
///
/// Lists come in the order the rows were added. Texts are read without their trailing blanks and compared exactly.
template <std::derived_from<LinhaDbf> L>
class TabelaDbf : public ArquivoDbf {
public:
    template <class T>
    using Chave = const std::type_identity_t<T>&;

    TabelaDbf(PastaDbf& pasta, QString nome)
        : ArquivoDbf(pasta, std::move(nome), L::colunas())
    {
    }

    /// The first row with that value.
    template <class T>
    std::optional<L> localiza(T L::*campo, Chave<T> valor)
    {
        const auto achados = registrosCom(colunaDe(campo), valor, 1);
        return achados.empty() ? std::nullopt : std::optional(linha(achados.front()));
    }

    template <class T>
    bool existe(T L::*campo, Chave<T> valor)
    {
        return !registrosCom(colunaDe(campo), valor, 1).empty();
    }

    /// Every row with that value.
    template <class T>
    std::vector<L> onde(T L::*campo, Chave<T> valor)
    {
        return linhas(registrosCom(colunaDe(campo), valor));
    }

    /// The rows whose value in one column meets a condition. It goes through the whole table.
    template <class T>
    std::vector<L> emQue(T L::*campo, const std::function<bool(Chave<T>)>& condicao)
    {
        return linhas(
            registrosEmQue(colunaDe(campo), [&](const ValorDbf& lido) { return condicao(std::get<T>(lido)); }));
    }

    std::vector<L> todas() { return linhas(registros()); }

    std::optional<L> ultima() { return linha(ultimoRegistro()); }

    /// The row at a place that one of the searches of `ArquivoDbf` just gave.
    L linha(int registro)
    {
        L lida;
        le(registro, lida);
        return lida;
    }

    std::optional<L> linha(std::optional<int> registro)
    {
        return registro ? std::optional(linha(*registro)) : std::nullopt;
    }

    /// Adds a new row, even when given a copy of another, and returns it with its place.
    L inclui(L nova)
    {
        acrescenta(nova);
        return nova;
    }

    /// Writes back, whole, a row that was read; adds one that was not.
    void grava(L& dados) { dados.registro < 0 ? acrescenta(dados) : regrava(dados); }

    void apaga(const L& lida) { exclui(lida); }

    void apaga(const std::vector<L>& lidas)
    {
        GrupoDeGravacao grupo(m_pasta);
        for (const L& lida : lidas)
            exclui(lida);
        grupo.confirma();
    }

    template <class T>
    void apagaOnde(T L::*campo, Chave<T> valor)
    {
        apaga(onde(campo, valor));
    }

    /// Changes every row with that value, as one group of writes; returns how many there are.
    template <class T>
    int alteraOnde(T L::*campo, Chave<T> valor, const std::function<void(L&)>& alteracao)
    {
        std::vector<L> lidas = onde(campo, valor);
        GrupoDeGravacao grupo(m_pasta);
        for (L& lida : lidas) {
            alteracao(lida);
            regrava(lida);
        }
        grupo.confirma();
        return int(lidas.size());
    }

    template <class T>
    int colunaDe(T L::*campo) const
    {
        return coluna(ComoMembroDbf(campo));
    }

private:
    std::vector<L> linhas(const std::vector<int>& lugares)
    {
        std::vector<L> lidas;
        lidas.reserve(lugares.size());
        for (const int registro : lugares)
            le(registro, lidas.emplace_back());
        return lidas;
    }
};

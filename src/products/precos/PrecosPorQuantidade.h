#pragma once

#include "stock/Arquivamento.h"
#include "stock/PrecoDeVenda.h"

/// A product's prices by quantity while they are being edited. What is refused ends the operation with a warning.
class PrecosPorQuantidade {
public:
    static constexpr int maximoDeFaixas = 6;
    static inline const QString tabelaDoLog = "PRECODIF";

    PrecosPorQuantidade(Banco& banco, int produto, Currency venda);

    Currency venda() const { return m_venda; }
    const QList<FaixaDePreco>& faixas() const { return m_faixas; }

    Currency descontoDe(Currency valor) const;
    Currency valorCom(Currency percDesc) const;
    /// The first new price below the cost; 0 for none.
    Currency novoAbaixoDe(Currency custo) const;

    void inclui(FaixaDePreco faixa);
    void exclui(int indice);
    /// Writes and logs each inclusion and exclusion.
    void grava();

private:
    static void confere(const QList<FaixaDePreco>& outras, const FaixaDePreco& faixa);
    void exigeMesmaVenda() const;
    void anota(const QString& operacao, const FaixaDePreco& faixa);

    Banco& m_banco;
    const int m_produto;
    const Currency m_venda;
    QList<FaixaDePreco> m_lidas;
    QList<FaixaDePreco> m_faixas;
    QList<MudancaDeCadastro> m_log;
};

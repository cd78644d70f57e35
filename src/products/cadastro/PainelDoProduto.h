#pragma once

#include "stock/Precificacao.h"

// What the registry shows beside a product's own columns. Nothing here writes.

struct SaldoDoProduto {
    Currency qtl, qtd;
};

/// At the current store; a raw material's is in purchase units.
SaldoDoProduto SaldoNoCadastro(Banco& banco, int produto);

struct PromocaoDoProduto {
    bool ativa = false;
    QString texto;
    Currency preco; ///< What the tills charge without a price table; 0 when no promotion of it runs.
};

PromocaoDoProduto PromocaoNoCadastro(Banco& banco, int produto);

/// "Grupo: 1.ALIMENTOS"; empty for none.
QString TextoDoGrupo(Banco& banco, int subgrupo);

/// Who set the price in force, when, and the one before it. It ends the operation when there was none before.
QString TextoDaUltimaMudancaDePreco(Banco& banco, int produto);

/// A product's figures as they stand on the screen. Rates are percentages.
struct NumerosDoProduto {
    Currency custo, fatorC, despesaOp, margem, venda;
    Currency promocao; ///< Takes the price's place when above 0.
    bool materiaPrima = false;
    bool tributado = false;
    Currency icms, fcp, pis, cofins;
};

struct IndicadoresDePreco {
    Currency sugerido;
    Currency despesas; ///< The operating expense and the taxes in the price.
    ComposicaoDePreco atual;
};

IndicadoresDePreco CalculaIndicadores(Banco& banco, const NumerosDoProduto& produto);

/// A product whose price follows an index.
struct ProdutoIndexado {
    Currency valorIndexador, varCompra, pesoL, fatorCusto, margem;

    /// The cost factor, or else the purchase variation on the net weight.
    Currency fator() const { return fatorCusto != 0 ? fatorCusto : Currency(varCompra * pesoL); }
    Currency indicador() const { return fator() * valorIndexador; }
    Currency multiplicador() const { return valorIndexador * (1 + margem / 100); }
};

struct ProdutoResumido {
    int codigo = 0;
    QString nome;
    QString un;
};

/// The other products that have that text as their auxiliary code 1, 2 or 3, by name.
QList<ProdutoResumido> ProdutosComCodAux(Banco& banco, int produto, int qual, const QString& codAux);

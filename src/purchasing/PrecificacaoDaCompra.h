#pragma once

#include "platform/Banco.h"

// Reviewing the sale prices of what a purchase brought.

struct CompraAPrecificar {
    int codigo = 0;
    QString refcia;
    QString fornecedor; ///< "0007.NAME"
    Currency valor;     ///< Its goods.
};

/// One that does not exist warns and ends the operation.
CompraAPrecificar CarregaCompraAPrecificar(Banco& banco, int compra);

struct ProdutoAPrecificar {
    int codigo = 0;
    QString nome;
    bool ativo = false;
    Currency qtEntrada; ///< In stock units.
    Currency custoAnt, custo, venda;
    Currency lucro;              ///< The margin it is meant to have.
    Currency mrgCusto, mrgVenda; ///< What its price really leaves, as a percentage of the cost and of the price.
    Currency sugestao;
    Currency icmsDeson; ///< Of a purchase unit.

    Currency seuPreco;      ///< 0 leaves its price alone.
    bool escolhido = false; ///< The buyer chose that price himself, so no suggestion replaces it.
    bool similar = false;   ///< Its similar products get that price too.
};

/// The purchase's products by name, or only the one given. The cuts that took a carcass's cost are among them.
std::vector<ProdutoAPrecificar> ProdutosAPrecificar(Banco& banco, int compra, int produto = 0);

/// The products that the suggestions would make cheaper, such as those whose price was raised by hand since.
std::vector<ProdutoAPrecificar> ComSugestaoMenor(const std::vector<ProdutoAPrecificar>& produtos);

/// Takes the suggestions as prices, but for products without a margin, which would sell at cost; those below today's
/// prices only with `tambemMenores`. Answers how many products have no margin.
int AplicaSugestoes(std::vector<ProdutoAPrecificar>& produtos, bool tambemMenores);

/// Marks the purchase as priced, and sets the chosen prices or files them as requests, in the caller's transaction.
void PrecificaCompra(Banco& banco, int compra, const std::vector<ProdutoAPrecificar>& produtos, bool soSolicita);

/// Previews the sheet on which prices can be written by hand.
void ImprimeItensParaPrecificar(const CompraAPrecificar& compra, const std::vector<ProdutoAPrecificar>& produtos);

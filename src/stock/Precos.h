#pragma once

#include "platform/Banco.h"

struct NovoPreco {
    int codigo = 0;   ///< The product.
    int precific = 0; ///< The purchase being priced; 0 for none.
    Currency venda;
};

/// Sets a product's sale price, keeping the previous one and logging the change. A price of 0 changes nothing.
void est_AtualizaPrecoVenda(Banco& banco, const NovoPreco& preco);

/// Sets a product's cost, keeping the previous one and logging the change.
void est_AtualizaCusto(Banco& banco, int produto, Currency custo);

/// Makes each price by quantity keep its discount under the new sale price.
void est_AtualizaPrecoPorQuant(Banco& banco, int produto, Currency venda);

/// Adjusts each package's price difference so that a unit in it costs a whole number of cents.
void est_AtualizaDifVendaEmbalagens(Banco& banco, int produto, Currency venda);

enum class AcaoNosSimilares { Atualiza, Arquiva };

/// Gives the price to the other products of the product's group of similar ones, or archives it for them.
void est_AtualizaPrecoSimilares(Banco& banco, AcaoNosSimilares acao, const NovoPreco& preco);
int est_ContaSimilares(Banco& banco, int produto);

struct CopiaParaFiliais {
    bool venda = false;
    bool custo = false;
    bool fator = false;
};

/// Gives every store its own row for the product, and copies those values of the product into all of them.
void AtualizaEstoqueAux(Banco& banco, int produto, const CopiaParaFiliais& copia);

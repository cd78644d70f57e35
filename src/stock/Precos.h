#pragma once

#include "core/Sessao.h"

struct NovoPreco {
    int codigo = 0;   ///< The product.
    int precific = 0; ///< The purchase being priced; 0 for none.
    Currency venda;
};

struct NovoCusto {
    int codigo = 0;
    Currency custo;
};

// With `CompraCustoPorFilial` a new price or cost goes to the product and to the current store's own row. The other
// stores keep theirs, but those that have none, which is 0, take it too.

/// Sets a product's sale price, keeping the previous one, logging the change and renewing the check code. A price of 0
/// changes nothing.
void est_AtualizaPrecoVenda(Banco& banco, const NovoPreco& preco);
void est_AtualizaPrecosVenda(Banco& banco, QList<NovoPreco> precos);

/// What one costs: in cents, but below 0,10 with four decimals, since cents would be a good part of a screw's.
Currency est_CustoUnitario(const Fracao& exato);
/// How many decimals show a cost: two, or four for one below 0,10 that isn't whole cents.
int est_CasasDoCusto(Currency custo);
QString est_TextoDoCusto(Currency custo);

/// Sets a product's cost, keeping the previous one and logging the change.
void est_AtualizaCusto(Banco& banco, int produto, Currency custo);
/// The store is the one whose own costs they are.
void est_AtualizaCustos(Banco& banco, const QList<NovoCusto>& custos, int filial = CodFilialAtual());
/// Undoes that: a product whose cost is still the one given gets its former one back.
void est_DevolveCustos(Banco& banco, const QList<NovoCusto>& dados, int filial = CodFilialAtual());

/// Writes columns other than the price and the cost, with who did it and when. A margin, expense, tax letter or rate
/// also goes to the current store's own row, where stores keep them, and the check code is renewed when it must be.
void est_AtualizaCampos(Banco& banco, const QList<int>& produtos, const Atribuicoes& valores);

/// Locks the product, and notes who changed a price that it has at every store, such as a table's, and when.
void est_MarcaMudancaDePreco(Banco& banco, int produto);

/// Gives each store that still follows the products' price and cost its own copy of them, so that it keeps them when
/// the product's change. The routines above call it; it does nothing unless stores keep their own.
void est_FixaPrecosDasFiliais(Banco& banco, const QList<int>& produtos);

/// Makes each price by quantity keep its discount under the new sale price.
void est_AtualizaPrecoPorQuant(Banco& banco, int produto, Currency venda);

/// Adjusts each package's price difference so that a unit in it costs what `est_CustoUnitario` answers.
void est_AtualizaDifVendaEmbalagens(Banco& banco, int produto, Currency venda);

enum class AcaoNosSimilares { Atualiza, Arquiva };

/// Gives the price to the other products of the product's group of similar ones, or archives it for them.
void est_AtualizaPrecoSimilares(Banco& banco, AcaoNosSimilares acao, const NovoPreco& preco);
/// The other products of its group of similar ones.
QList<int> est_Similares(Banco& banco, int produto);
int est_ContaSimilares(Banco& banco, int produto);

struct CopiaParaFiliais {
    bool venda = false;
    bool custo = false;
    bool fator = false;
};

/// Gives every store its own row for the product, and copies those values of the product into all of them:
/// for a new product, and for the purchase factor.
void AtualizaEstoqueAux(Banco& banco, int produto, const CopiaParaFiliais& copia);

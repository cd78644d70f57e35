#pragma once

#include "stock/Precificacao.h"
#include "stock/Precos.h"

/// What the owner settled on for one product.
struct PrecificacaoDoItem {
    Currency custo;
    Currency despesaOp; ///< A percentage.
    Currency margem;    ///< A percentage.
    Currency venda;
    bool salvaVenda = true;
    bool comoSolicitacao = false; ///< Files the figures as a request, and leaves the product as it is.
};

inline constexpr Currency maiorDespesaOp = 999.99_rs;

/// The cost that pricing starts from: the last purchase's less its credits, unless the product's has changed since.
Currency CustoBase(Currency cadastrado, const tCompra& ultimaCompra);

/// What to tell the operator about a price that does not pay the cost; else nothing.
QString VendaAbaixoDoCusto(Currency venda, Currency custo);

bool PodeAlterarMargem();
bool PodeAlterarCusto();

/// The figures that pricing starts from, for the product that the calculator has loaded.
PrecificacaoDoItem PrecificacaoLida(const tPrecificacao& calculo);
/// Saves those of the figures that are not the ones it started from.
void GravaPrecificacao(Banco& banco, const tPrecificacao& calculo, const PrecificacaoDoItem& item);

/// Sets those of the prices and costs that differ from the store's own. The products must be locked.
void GravaValoresQueMudam(Banco& banco, QList<NovoPreco> precos, QList<NovoCusto> custos);

/// After the word that all went well: nothing applies the requests later.
inline const QString soSolicitado =
    "\nO que mudou nesta tela foi só para a Planilha de Solicitações, e não para os produtos.";
/// Files those of the prices and costs that are above 0 as requests.
void SolicitaValores(Banco& banco, const QList<NovoPreco>& precos, const QList<NovoCusto>& custos);

#pragma once

#include "movements/interna/MovInterna.h"
#include "stock/PrecoDeVenda.h"
#include "stock/ProdutoAtual.h"

/// The lookup of what was typed, among the products that the movement may take.
PedidoDeProduto PedidoDeProdutoDe(const MovInterna& movimento, const QString& texto);

/// What a purchase charged for a unit of each product: less its discount, and without freight or taxes. Of several
/// lines the dearest counts.
QHash<int, Currency> PrecosDaCompra(Banco& banco, int compra, int produto = 0);

/// The price that the type proposes for the product, or for its package. Goods that go back to their supplier at cost
/// do so at what he charged.
Currency PrecoProposto(Banco& banco, const MovInterna& movimento, const b_CheckCadEstoque& produto);

/// The product's price with that much more of it in a movement at sale prices; none when it has no price by quantity.
std::optional<Currency> PrecoPorQuantidade(Banco& banco, const MovInterna& movimento, const b_CheckCadEstoque& produto,
                                           Currency quant);
/// Gives the product's lines the price of what there now is of it.
void ReprecificaPorQuantidade(Banco& banco, ItensMovInterna& itens, int produto, MudancaDeQuantidade mudanca);

/// A raw material is typed in purchase units, unless it was found as a package, which says how many it holds.
Currency QuantidadeConvertida(const b_CheckCadEstoque& produto, Currency digitada);

struct InclusaoMovInterna {
    b_CheckCadEstoque produto;
    Currency quant; ///< In packages, when the product was found as one.
    Currency unitario;
    int local = 0;
    int destino = 0;
    bool importada = false;
};

/// Asks for sizes and, unless the line is imported, for its lot; checks the stock, and adds the lines, each merged with
/// its equal. A refusal ends the operation and changes nothing.
void IncluiItemMovInterna(Banco& banco, MovInterna& movimento, const InclusaoMovInterna& inclusao);

/// Asks for the lots that imported lines came without, or that no longer have their goods, and answers whether there
/// were any. Giving up ends the operation, and the lots chosen until then stay.
bool CompletaLotes(Banco& banco, MovInterna& movimento);

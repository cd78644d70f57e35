#pragma once

#include "sales/Descontos.h"
#include "stock/PrecoDeVenda.h"
#include "stock/ProdutoAtual.h"

/// A line about to enter a document. Its lot is the document's `listas.LoteAtual`.
struct NovoItem {
    int codProd = 0;
    QString nome;
    QString un;
    QString icmsSai;
    Currency quant;
    Currency fator = 1;
    int grade = 0;
    int cor = 0;
    Currency unitarioTab; ///< The catalogue price.
    Currency unitario;    ///< Any other price becomes a discount or a surcharge on the catalogue's.
    Currency precoAntes;  ///< The line's `precoAntes`.
    DescAcres descAcres;  ///< Negative for a discount.
    bool descPlano = false;
    QString info;
    int embalagem = 0;
    Currency limDescSubgrupo; ///< The product's `limDescItemSubgrupo()`.
};

// Neither of these two needs the database or looks at the other lines. Both answer the new line's index and, but in an
// order, clear the document's discount, total and down payment; `vnd_TotalizaVenda` brings the totals up to date.

/// Adds a line that was just typed. A missing price or a discount beyond its limit ends the operation with a warning.
int vnd_CheckItem(tve_Venda& venda, NovoItem item);

/// Adds a line as it is, unchecked: one that was stored, or already rung up.
int vnd_IncluiItem(tve_Venda& venda, const NovoItem& item);

/// Cancels the line with that `seq`, asking first if told to, and totals the document again. The product's other lines
/// lose the price of the quantity that is gone.
bool vnd_CancelaItem(Banco& banco, tve_Venda& venda, int seq, bool pergunta);

/// Lets the operator say who performs the line with that index, when it is a service.
void vnd_FuncionariosItem(Banco& banco, tve_Venda& venda, int indice);

/// What a unit of the product costs with that many more of it in the document: its price by quantity, where one
/// applies.
Currency ve_PrecoPorQuantidade(Banco& banco, const tve_Venda& venda, const b_CheckCadEstoque& produto, Currency quant);

/// Gives the product's lines the price of what the document now has of it.
void ve_ReprecificaPorQuantidade(Banco& banco, tve_Venda& venda, int produto, MudancaDeQuantidade mudanca);

/// Lets the lines of a stored order that cost what their quantity costs today count and change again.
void ve_RetomaPrecosPorQuantidade(Banco& banco, tve_Venda& venda);

/// Those of the products that are kept by lot.
QSet<int> ve_ProdutosComLote(Banco& banco, const QList<int>& produtos);

#pragma once

#include "stock/Producao.h"

struct OrdemDeProducao {
    int resp = 0; ///< Whom it is made for.
    QString obs;
    ListaAProduzir itens;
    QDateTime data;  ///< Of a stored order.
    QString posicao; ///< Of a stored order, in words.
};

/// The products that can be produced, as a lookup's filter.
Sql ProdutosComComposicao();

/// Consumes the raw materials and puts the products in the store, inside the caller's transaction; answers the
/// order's number.
int GravaOrdemDeProducao(Banco& banco, const OrdemDeProducao& ordem);

/// With the products by name, and the raw materials that each consumed. An order that does not exist ends the
/// operation with a warning.
OrdemDeProducao CarregaOrdemDeProducao(Banco& banco, int numero);

void ImprimeOrdemDeProducao(Banco& banco, int numero);

#pragma once

#include "sales/Venda.h"
#include "stock/Producao.h"

// With `Ecf_ProdAuto` a sale's goods that are made here are produced with it, under the number in `venda.produc`. What
// takes goods off the sale takes them out of its production too.

/// Which of those products are made as they are sold, which takes none of them from stock.
QSet<int> FeitosNaVenda(Banco& banco, const QList<int>& produtos);

struct VendaQueProduz {
    int codigo = 0;
    int cliente = 0;
    QDateTime emissao;
};

/// Begins the sale's production, dated like that, and answers its number. Its products are locked already.
int IniciaProducaoDaVenda(Banco& banco, const VendaQueProduz& venda, const QDateTime& data);

/// The products of all its lines, to be locked with it.
QList<int> ProdutosDaVenda(const tve_Venda& venda);

/// Produces what an order that is being closed left its place short of, there. Its products are locked already.
void ProduzOQueFalta(Banco& banco, const tve_Venda& pedido);

/// The products that the sale's production moved, to be locked with the sale's own.
QList<int> ProdutosDaProducaoDaVenda(Banco& banco, int venda);

void EstornaProducaoDaVenda(Banco& banco, int venda);

/// A row of the ledger that left the sale, and what was sold in its place.
void SubstituiNaProducao(Banco& banco, int venda, qint64 retirado, const ItemAProduzir& incluido);

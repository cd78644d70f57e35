/*
 * Finds which products have stock rows with a size, in one query.
 */
#include "stock/ProdutosComGrades.h"

#include "core/Configuracao.h"

QSet<int> est_ProdutosComGrades(Banco& banco, const QList<int>& produtos)
{
    QSet<int> comGrades;
    // With grids off, sizes left in `estqt` are ignored.
    if (!tConfig::EstGradeCor() || produtos.isEmpty())
        return comGrades;
    for (const Linha& produto :
         banco.AbreSQL("SELECT DISTINCT codprod FROM estqt WHERE codprod = ANY($1) AND grade > 0", {produtos}))
        comGrades << produto[0].inteiro();
    return comGrades;
}

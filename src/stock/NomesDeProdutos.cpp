/*
 * Writes a short list of products for a message, in code order, with a remark after the name where
 * one is given.
 */
#include "stock/NomesDeProdutos.h"

QString est_NomesDeProdutos(Banco& banco, const QList<int>& produtos, const QHash<int, QString>& ditos)
{
    constexpr int maisMostrados = 10;
    QString nomes;
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, nome FROM estoque WHERE codigo = ANY($1) ORDER BY codigo LIMIT $2",
                       {produtos, maisMostrados})) {
        nomes += "\n   " + produto["codigo"].texto() + "." + produto["nome"].texto().trimmed();
        if (const QString dito = ditos.value(produto["codigo"].inteiro()); !dito.isEmpty())
            nomes += ": " + dito;
    }
    // Counted from the list, so 13 products give ten lines and "e mais 3". The codes should be
    // distinct and registered.
    if (produtos.size() > maisMostrados)
        nomes += QString("\n   e mais %1").arg(produtos.size() - maisMostrados);
    return nomes;
}

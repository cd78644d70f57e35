/*
 * Builds the SQL that turns a product's unit price into what one scan of a barcode costs. The join
 * supplies the rows `s` and `emb`, which the two price expressions read, so these need it in the
 * same query. Without `EstEmbalagemPorItem` both hand back the price that they were given.
 */
#include "stock/PrecoDoCodBarras.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"

QMap<std::pair<int, QString>, Currency> FatoresDeEmbalagem(Banco& banco, const QStringList& eans)
{
    QMap<std::pair<int, QString>, Currency> fatores;
    if (!tConfig::EstEmbalagemPorItem())
        return fatores;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT codigo, ean, fator FROM estcod WHERE ean = ANY($1) AND fator_da_embalagem(fator) <> 1", {eans}))
        fatores[{linha["codigo"].inteiro(), linha["ean"].texto()}] = linha["fator"].valor();
    return fatores;
}

Sql SqlJuncaoDoCodBarras(const Sql& produto, const Sql& ean)
{
    return "LEFT JOIN LATERAL (SELECT * FROM estcod WHERE ean =" + ean + "AND codigo =" + produto
        + Sql("LIMIT 1) s ON true LEFT JOIN estcodemb emb ON emb.ean = s.ean AND emb.codfil = $1 AND $2",
              {CodFilialAtual(), tConfig::CompraCustoPorFilial()});
}

Sql SqlPadraoDoCodBarras(const Sql& venda)
{
    return tConfig::EstEmbalagemPorItem() ? "coalesce(nullif(emb.venda, 0)," + venda + ")" : venda;
}

Sql SqlPrecoDoCodBarras(const Sql& unitario)
{
    if (!tConfig::EstEmbalagemPorItem())
        return unitario;
    // The store's own difference wins over the barcode's. A unit at 2,00 with a difference of -10
    // and a factor of 12 gives 2,00 * 0,90 * 12 = 21,60.
    return "round(" + unitario
        + "* (1 + coalesce(emb.difvenda, s.difvenda, 0) / 100) * fator_da_embalagem(s.fator), 2)";
}

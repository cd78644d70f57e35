/*
 * Finds the ICMS rates of an invoice's products and works out the tax substitution of an item.
 * AliquotasDosItens reads the rates of a whole list of products in one query, into which the table
 * fragments built by daLoja are spliced. CalculaSt combines those rates with the amounts already
 * in the item. Whether the operation crosses a state border and whether partes.simples() holds
 * decide which rate applies.
 */
#include "nfe/nota/Aliquotas.h"

#include "core/Configuracao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Percentual.h"

namespace {

constexpr Currency aliquotaFixaDeSt = 17;

// With the switch on and store 3, rows of store 3 and rows without a store qualify, and the sort
// puts store 3 first. With it off, every row of the product qualifies: the one without a store
// comes first, then store 3's, then another's. LIMIT 1 keeps the join from multiplying products.
Sql daLoja(const char* tabela, const Sql& condicao, int filial)
{
    const bool porFilial = tConfig::CompraCustoPorFilial();
    return Sql(QString("LATERAL (SELECT * FROM %1 WHERE codigo = k.codigo").arg(tabela)) + condicao
        + Sql("AND (NOT $1 OR coalesce(codfil, $2) = $2) ORDER BY (codfil IS NULL) = $1, codfil <> $2 LIMIT 1)",
              {porFilial, filial});
}

/// What the operation itself bears, which the substitution takes off.
Currency aliquotaPropria(const ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes)
{
    // Under such a code doCodigo answers the credit rate, so item.aliqIcms may hold 2.5 where the
    // operation bears 18. The deduction then has to come from aliquotas.icms.
    return fisco_SoCreditoDoComprador(item.cst, partes.simples()) ? aliquotas.icms : item.aliqIcms;
}

} // namespace

Currency AliquotasDoItem::doCodigo(const QString& cst, const PartesDaNota& partes) const
{
    if (fisco_SoCreditoDoComprador(cst, partes.simples()))
        return credito;
    return partes.interestadual() && !partes.simples() ? AliquotaInterestadual(icms, cst) : icms;
}

QList<AliquotasDoItem> AliquotasDosItens(Banco& banco, const QList<int>& produtos, const PartesDaNota& partes)
{
    const int filial = partes.filial.codigo;
    const QString uf = partes.pessoa.uf;
    // The LEFT JOINs keep a product that has no rule or rate, and `ordem` restores the order of
    // the list. A zero in the state table counts as no rate and falls back to sys_icmsinteruf.
    // Each Sql fragment numbers its own parameters from $1.
    const Sql consulta = Sql(R"(
        SELECT CASE WHEN d.interna THEN coalesce(s.valor, r.valor, a.valor)
                                   ELSE coalesce(nullif(x.aliqicms, 0), entre.aliquota) END AS icms,
               CASE WHEN d.interna THEN coalesce(s.aliq_fcp, r.aliq_fcp, a.aliq_fcp) ELSE x.aliqfcp END AS fcp,
               destino.aliquota AS interna,
               CASE WHEN r.codigo IS NULL THEN a.reducaobasecalculo ELSE r.reducaobasecalculo END AS reducao,
               CASE WHEN d.interna THEN c.mvast ELSE coalesce(nullif(x.mvast, 0), c.mvast) END AS mva,
               (SELECT aliqcredicms FROM fc_paramsimples WHERE codfil = $5) AS credito
        FROM unnest($1::integer[]) WITH ORDINALITY k (codigo, ordem)
        CROSS JOIN (SELECT NOT $2 AS interna) d
        LEFT JOIN sys_icmsinteruf entre ON entre.uforigem = $3 AND entre.ufdestino = $4
        LEFT JOIN sys_icmsinteruf destino ON destino.uforigem = $4 AND destino.ufdestino = $4
        LEFT JOIN)",
                             {produtos, partes.interestadual(), partes.filial.cidade.uf.trimmed(), uf, filial})
        + SqlTabelaEstoqueDoEmitente(filial) + "e ON e.codigo = k.codigo LEFT JOIN" + RegraFiscalDaLoja(filial)
        + "c ON true LEFT JOIN" + IcmsDaLojaParaUF(filial, uf)
        + Sql(R"(x ON true
        LEFT JOIN aliquota a ON a.codigo = e.aliquota
        LEFT JOIN aliquota r ON r.codigo = c.aliqicms
        LEFT JOIN aliquota s ON $1 AND s.codigo = c.aliqicmscrt1
        ORDER BY k.ordem)",
              {partes.simples()});

    QList<AliquotasDoItem> aliquotas;
    for (const Linha& linha : banco.AbreSQL(consulta)) {
        const Currency icms = linha["icms"].valor();
        aliquotas << AliquotasDoItem{.icms = icms,
                                     .interna = partes.interestadual() ? linha["interna"].valor() : icms,
                                     .fcp = linha["fcp"].valor(),
                                     .credito = linha["credito"].valor(),
                                     .reducao = linha["reducao"].valor(),
                                     .mva = linha["mva"].valor()};
    }
    return aliquotas;
}

Sql RegraFiscalDaLoja(int filial)
{
    return daLoja("estcfop", {}, filial);
}

Sql IcmsDaLojaParaUF(int filial, const QString& uf)
{
    return daLoja("esticmsinteruf", {"AND uf = $1", {uf}}, filial);
}

Currency AliquotaDaSt(const ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes)
{
    if (!partes.interestadual())
        return aliquotaPropria(item, aliquotas, partes);
    return tConfig::AliquotaDeStFixa() ? aliquotaFixaDeSt : aliquotas.interna;
}

void CalculaSt(ItemFaturado& item, const AliquotasDoItem& aliquotas, const PartesDaNota& partes)
{
    const Currency operacao = item.valorDaOperacao() + item.valorIpi;
    // Without ICMS of the operation's own, what the goods would bear is still taken off.
    const bool naoDestacado = partes.simples() && (item.tributo(true).tem(Icms::ComSt) || item.baseIcms == 0);
    const Currency proprio =
        naoDestacado ? Percentual(item.valorDaOperacao(), aliquotaPropria(item, aliquotas, partes)) : item.valorIcms();
    item.pSt = AliquotaDaSt(item, aliquotas, partes);
    // With an operation of 100, IPI of 10, a margin of 40, a rate of 18 and own ICMS of 12, the
    // base is 110 + 44 = 154 and the value 27.72 - 12 = 15.72.
    item.baseSt = operacao + Percentual(operacao, item.mvaSt);
    item.valorSt = Percentual(item.baseSt, item.pSt) - proprio;
}

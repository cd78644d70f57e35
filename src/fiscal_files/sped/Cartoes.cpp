/*
 * Totals the period's card sales by administrator and writes them in block 1; p1600 has to run
 * before s1001, which takes both the 1600 records and the flag announcing them in 1010 from
 * Reg1600.
 */
#include "fiscal_files/sped/Geracao.h"

void p1600(GeracaoSped& sped)
{
    if (!sped.icmsDesde(6))
        return;
    // Administrators sharing a document, once its punctuation is removed, become one line, and
    // min() picks one of their registrations to be cited. Cancelled sales and those listed by
    // usp_VendasDeEnsaio stay out.
    for (const Linha& administradora : sped.banco.AbreSQL(R"(
            SELECT min(c.codigo) AS resp, regexp_replace(c.cpfcgc, '\D', '', 'g') AS documento,
                   sum(i.valor) FILTER (WHERE a.op = 'C') AS credito, sum(i.valor) FILTER (WHERE a.op <> 'C') AS debito
            FROM icartao i
            JOIN venda v ON v.codigo = i.nvenda AND v.cancelado IS NULL
            JOIN admc a ON a.codigo = i.admc
            JOIN cliente c ON c.codigo = a.resp
            WHERE v.codfil = $1 AND v.data >= $2 AND v.data < $3 AND i.posicao = 'F'
              AND NOT EXISTS (SELECT FROM usp_VendasDeEnsaio($1) t WHERE t.codvnd = v.codigo)
            GROUP BY documento HAVING sum(i.valor) > 0 ORDER BY documento)",
                                                          sped.lojaEPeriodo(sped.filialDosSaldos))) {
        // front() requires at least one store in Lista0140.
        sped.Lista0140.front().citados->IncPessoa(administradora["resp"].inteiro());
        sped.Reg1600[administradora["documento"].texto()] = {.TOT_CREDITO = administradora["credito"].valor(),
                                                             .TOT_DEBITO = administradora["debito"].valor()};
    }
}

void s1001(GeracaoSped& sped)
{
    sped.arquivo.bloco('1', sped.icmsDesde(6), [&] {
        const CampoSped giaf = SeExiste(sped.icmsDesde(13), "N");
        sped.w("1010", {"N", "N", "N", "N", "N", "N", sped.Reg1600.isEmpty() ? "N" : "S", "N", "N", giaf, giaf, giaf});
        for (auto vendas = sped.Reg1600.cbegin(); vendas != sped.Reg1600.cend(); ++vendas)
            sped.w("1600", {vendas.key(), vendas->TOT_CREDITO, vendas->TOT_DEBITO});
    });
}

#include "sales/MercadoriaDeVolta.h"

#include "sales/Devolucao.h"

QList<MercadoriaDeVolta> MercadoriasDeVolta(Banco& banco, int nota, int movimento)
{
    // Only goods that came back or lost a line count, since other items may have been typed in the invoice. Sums are
    // compared, as the sales' lines are invoiced together, less what a quantity in packages loses to its four decimals.
    // What a movement documented without leaving it in stock has a counter-posting, or was reversed under an NF-e that
    // stands.
    const Resultado produtos = banco.AbreSQL(Sql(R"(
        WITH vendido AS (
            SELECT r.codigo, r.grade, r.cor, greatest(-r.quant, 0) AS saiu,
                   CASE WHEN linha_de_venda(r) AND v.cancelado IS NULL THEN -r.quant ELSE 0 END AS valida,)")
                                             + DevolvidoDoMovimento("f.codvnd", "r.chavepri")
                                             + Sql(R"(AS devolvida
            FROM fc_nfref f JOIN razaloja r ON r.processo = f.codvnd::text AND r.movto IN ('VE', 'VE-')
            LEFT JOIN venda v ON v.codigo = f.codvnd
            WHERE f.codnf = $1 AND f.tipo = 'V'),
        documentado AS (
            SELECT r.codigo, r.grade, r.cor, sum(abs(r.quant)) AS quant
            FROM movintc m JOIN razaloja r ON r.processo = m.codigo::text
            WHERE m.nfvinculado = $1 AND m.tipo = 'E' AND m.codigo <> $2
              AND (r.movto = 'MI' AND r.info = 'TRANSF'
                   OR r.movto = 'XX' AND r.quant > 0
                      AND EXISTS (SELECT FROM usp_NfVinculada(m.codigo, 'M') WHERE nfe_sit = 'A'))
            GROUP BY r.codigo, r.grade, r.cor)
        SELECT v.codigo, v.grade, v.cor, n.quant AS declarada, v.ficou, n.cupom,
               CASE WHEN n.quant - n.arredondado > v.ficou + coalesce(d.quant, 0)
                    THEN least(n.quant, v.saiu) - v.ficou - coalesce(d.quant, 0) ELSE 0 END AS semnota,
               v.voltou - coalesce(g.quant, 0) AS semnotanagrade
        FROM (SELECT codigo, grade, cor, sum(saiu - valida + devolvida) AS voltou, sum(sum(saiu)) OVER produto AS saiu,
                     sum(sum(valida - devolvida)) OVER produto AS ficou
              FROM vendido GROUP BY codigo, grade, cor WINDOW produto AS (PARTITION BY codigo)) v
        JOIN (SELECT i.codprod, sum(i.quant * f.fator) AS quant, sum(0.00005 * f.fator) AS arredondado,
                     bool_or(i.cfop IN (5929, 6929)) AS cupom
              FROM fc_nfi i CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
              WHERE i.codigo = $1 GROUP BY i.codprod) n ON n.codprod = v.codigo
        LEFT JOIN (SELECT codigo, sum(quant) AS quant FROM documentado GROUP BY codigo) d ON d.codigo = v.codigo
        LEFT JOIN documentado g ON (g.codigo, g.grade, g.cor) = (v.codigo, v.grade, v.cor)
        WHERE v.voltou > 0 AND n.quant - n.arredondado > v.ficou ORDER BY v.codigo, v.grade, v.cor)",
                                                   {nota, movimento}));
    QList<MercadoriaDeVolta> voltaram;
    for (const Linha& produto : produtos) {
        voltaram << MercadoriaDeVolta{
            .produto = {produto["codigo"].inteiro(), produto["grade"].inteiro(), produto["cor"].inteiro()},
            .declarada = produto["declarada"].valor(),
            .ficou = produto["ficou"].valor(),
            .semNota = produto["semnota"].valor(),
            .semNotaNaGrade = produto["semnotanagrade"].valor(),
            .cupom = produto["cupom"].logico()};
    }
    return voltaram;
}

int MovimentoQueTrouxe(Banco& banco, int venda, const ProdutoNaGrade& produto)
{
    return banco
        .escalar(R"(SELECT m.codigo
                    FROM fc_nfref f JOIN movintc m ON m.nfvinculado = f.codnf AND m.tipo = 'E'
                    JOIN razaloja r ON r.processo = m.codigo::text AND r.movto = 'MI'
                    WHERE f.codvnd = $1 AND f.tipo = 'V'
                      AND ((r.codigo, r.grade, r.cor) = ($2, $3, $4)
                           OR $2 = 0 AND (r.codigo, r.grade, r.cor) IN (SELECT v.codigo, v.grade, v.cor
                                                                        FROM linhas_da_venda($1) v))
                    GROUP BY m.codigo HAVING sum(r.quant) > 0 ORDER BY m.codigo LIMIT 1)",
                 {venda, produto.codigo, produto.grade, produto.cor})
        .inteiro();
}

-- estoque.csv: what was counted in each store. Size and colour are 0 for a product without them. A count covers all sizes
-- and colours of its product in that store, and takes the place of their balance, however often it is loaded. A product
-- without a line keeps its balance, and so does the deposit.
\ir ler.sql
UPDATE contagem SET tamanho = coalesce(tamanho, 0), cor = coalesce(cor, 0);
SELECT usp_TravaProdutos(array_agg(DISTINCT produto)) FROM contagem;

CREATE TEMPORARY TABLE recusada ON COMMIT DROP AS
SELECT produto, motivo
FROM contagem c, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (produto IN (SELECT codigo FROM estoque),                        'produto is not registered'),
    (produto NOT IN (SELECT codigo FROM estoque WHERE lote = '1'),   'it is kept by lot: count it at the screen'),
    (loja IN (SELECT codigo FROM filiais),                           format('there is no store %s', loja)),
    (tamanho = 0 OR tamanho IN (SELECT codigo FROM grade),           format('there is no size %s', tamanho)),
    (cor = 0 OR cor IN (SELECT k.codigo FROM cor k),                 format('there is no colour %s', cor)),
    (quantidade ~ '\d' AND pg_temp.quantia(quantidade) IS NOT NULL,  format('quantidade is not clear: %s', quantidade)),
    (tamanho > 0 OR pg_temp.quantia(quantidade) = 0
     OR produto NOT IN (SELECT codprod FROM estqt WHERE grade > 0
                        UNION SELECT o.produto FROM contagem o WHERE o.tamanho > 0 AND o.produto > 0),
                                                                     'it has sizes, and a line names none')
) regra (cumprida, motivo)
WHERE NOT coalesce(cumprida, duvida IS NOT NULL)
UNION
SELECT codprod,
       format('store %s has %s of size %s, colour %s, and no line counts them', codfil, trim_scale(sum(qtl)), grade, cor)
FROM estqt
WHERE (codprod, codfil) IN (SELECT produto, loja FROM contagem)
  AND (codprod, codfil, grade, cor) NOT IN (SELECT produto, loja, tamanho, cor FROM contagem)
GROUP BY codprod, codfil, grade, cor
HAVING sum(qtl) <> 0;
SELECT pg_temp.recusa('estoque.csv', array_agg(concat_ws(' ', produto, nome) || ': ' || motivo ORDER BY produto, motivo))
FROM recusada LEFT JOIN estoque ON codigo = produto;

-- One that found everything in its place is a count too: it had seen what was sold before it and is exported later.
\o
SELECT count(usp_AtuEstoque(produto, statement_timestamp()::timestamp, 'BL', 'CONTAGEM', contado - saldo, custo, 0, 'L', 1,
                            loja, '', 0, 0, tamanho, cor, false)) AS contados
FROM (SELECT produto, loja, tamanho, cor, sum(pg_temp.quantia(quantidade)) AS contado FROM contagem GROUP BY 1, 2, 3, 4) c
JOIN estoque ON codigo = produto,
LATERAL (SELECT coalesce(sum(qtl), 0) AS saldo FROM estqt q
         WHERE (q.codprod, q.codfil, q.grade, q.cor) = (c.produto, c.loja, c.tamanho, c.cor)) atual;
UPDATE estoque SET dtultbalanco = statement_timestamp() WHERE codigo IN (SELECT produto FROM contagem);

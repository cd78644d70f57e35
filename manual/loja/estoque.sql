-- estoque.csv: o que se contou em cada loja. Tamanho e cor são 0 para o produto que não os tem. Uma contagem vale para todos os
-- tamanhos e cores do produto nessa loja, e toma o lugar do saldo deles, por mais vezes que seja carregada. O produto sem linha fica
-- com o saldo que tem, e o depósito também. O que é controlado por lote se conta na tela, em "Balanço".
\ir ler.sql
UPDATE contagem SET tamanho = coalesce(tamanho, 0), cor = coalesce(cor, 0);
SELECT usp_TravaProdutos(array_agg(DISTINCT produto)) FROM contagem;

CREATE TEMPORARY TABLE recusada ON COMMIT DROP AS
SELECT produto, motivo
FROM contagem c, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (produto IN (SELECT codigo FROM estoque),                        'produto não cadastrado'),
    (produto NOT IN (SELECT codigo FROM estoque WHERE lote = '1'),   'é controlado por lote: conte-o em "Balanço"'),
    (loja IN (SELECT codigo FROM filiais),                           format('não há a loja %s', loja)),
    (tamanho = 0 OR tamanho IN (SELECT codigo FROM grade),           format('não há o tamanho %s', tamanho)),
    (cor = 0 OR cor IN (SELECT k.codigo FROM cor k),                 format('não há a cor %s', cor)),
    (quantidade ~ '\d' AND pg_temp.quantia(quantidade) IS NOT NULL,  format('quantidade deixa dúvida: %s', quantidade)),
    (tamanho > 0 OR pg_temp.quantia(quantidade) = 0
     OR produto NOT IN (SELECT codprod FROM estqt WHERE grade > 0
                        UNION SELECT o.produto FROM contagem o WHERE o.tamanho > 0 AND o.produto > 0),
                                                                     'tem tamanhos, e uma linha não diz nenhum')
) regra (cumprida, motivo)
WHERE NOT coalesce(cumprida, duvida IS NOT NULL)
UNION
SELECT codprod,
       format('a loja %s tem %s do tamanho %s, cor %s, e nenhuma linha os conta', codfil, trim_scale(sum(qtl)), grade, cor)
FROM estqt
WHERE (codprod, codfil) IN (SELECT produto, loja FROM contagem)
  AND (codprod, codfil, grade, cor) NOT IN (SELECT produto, loja, tamanho, cor FROM contagem)
GROUP BY codprod, codfil, grade, cor
HAVING sum(qtl) <> 0;
SELECT pg_temp.recusa('estoque.csv', array_agg(concat_ws(' ', produto, nome) || ': ' || motivo ORDER BY produto, motivo))
FROM recusada LEFT JOIN estoque ON codigo = produto;

-- A que achou tudo no lugar também é uma contagem: já tinha visto o que foi vendido antes dela e só é exportado depois.
\o
SELECT count(usp_AtuEstoque(produto, statement_timestamp()::timestamp, 'BL', 'CONTAGEM', contado - saldo, custo, 0, 'L', 1,
                            loja, '', 0, 0, tamanho, cor, false)) AS contados
FROM (SELECT produto, loja, tamanho, cor, sum(pg_temp.quantia(quantidade)) AS contado FROM contagem GROUP BY 1, 2, 3, 4) c
JOIN estoque ON codigo = produto,
LATERAL (SELECT coalesce(sum(qtl), 0) AS saldo FROM estqt q
         WHERE (q.codprod, q.codfil, q.grade, q.cor) = (c.produto, c.loja, c.tamanho, c.cor)) atual;
UPDATE estoque SET dtultbalanco = statement_timestamp() WHERE codigo IN (SELECT produto FROM contagem);

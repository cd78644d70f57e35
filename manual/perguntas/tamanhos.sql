-- "Que números estão acabando?" São os que têm menos de 3 peças. Para outro limite: -v menos=5.
\ir hoje.sql
\if :{?menos}
\else
    \set menos 3
\endif
SELECT q.codfil AS loja, e.codigo, e.nome, g.nome AS tamanho, c.nome AS cor, trim_scale(sum(q.qtl + q.qtd)) AS tem
FROM estqt q
JOIN estoque e ON e.codigo = q.codprod
JOIN grade g ON g.codigo = q.grade
LEFT JOIN cor c ON c.codigo = q.cor
WHERE e.situacao = 'A' AND q.ativo <> 'N' AND e.dtultve >= :'hoje'::date - 90
GROUP BY q.codfil, e.codigo, g.codigo, c.codigo
HAVING sum(q.qtl + q.qtd) < :'menos'
ORDER BY 1, e.nome, g.codigo, c.nome;
\echo 'Só há modelos vendidos nos últimos 90 dias.'

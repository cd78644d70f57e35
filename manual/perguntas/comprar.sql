-- "O que está acabando?" "O que peço à fábrica?" No fim está o que foi vendido sem ter.
\ir hoje.sql
SELECT l.codigo AS loja, e.codigo, e.nome, trim_scale(coalesce(sum(q.qtl + q.qtd), 0)) AS tem, trim_scale(e.quantm) AS minimo
FROM filiais l
CROSS JOIN estoque e
LEFT JOIN estqt q ON q.codprod = e.codigo AND q.codfil = l.codigo
WHERE l.inativo <> '1' AND e.situacao = 'A' AND e.un <> 'SE' AND e.tipo <> '09'
GROUP BY l.codigo, e.codigo
HAVING coalesce(sum(q.qtl + q.qtd), 0) < e.quantm
ORDER BY l.codigo, e.quantm = 0, e.nome;
\echo 'Uma peça de mostruário esconde a que um cliente espera, se o "Mínimo" dela não for 1.'
\echo 'Este comando dá o mínimo 10 ao subgrupo 1, onde falta:'
\echo '  psql -c "UPDATE estoque SET quantm = 10 WHERE subgrupo = 1 AND quantm = 0"'

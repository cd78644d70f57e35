-- "Quem cancela tantos itens?"
\ir hoje.sql
\ir periodo.sql
SELECT v.codfil AS loja, u.nome AS operador, s.nome AS liberou, count(*) AS itens,
       round(sum(p.quant * p.unitario + p.descacres), 2) AS valor
FROM prodcave p
JOIN venda v ON v.codigo = p.nvenda
CROSS JOIN LATERAL (SELECT coduser FROM movpdv WHERE processo = v.codigo AND movto IN ('VE', 'VE-') LIMIT 1) m
LEFT JOIN usuario u ON u.codigo = m.coduser
LEFT JOIN usuario s ON s.codigo = p.codsup
WHERE v.data >= :'inicio' AND v.data < :'depois'
GROUP BY 1, 2, 3
ORDER BY 5 DESC;
\echo 'Conta também o que foi tirado de um DAV antes de chegar ao caixa, e o item que o escritório trocou numa venda.'
\echo 'Vendas inteiras: Retaguarda, Vendas, Consulta de Vendas, com a posição "Canceladas".'
\ir caixas.sql

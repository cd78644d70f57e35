-- "Que pedidos entregues ninguém pagou?"
\ir hoje.sql
SELECT v.codfil AS loja, v.data::date AS dia, v.codoff AS pedido, c.nome AS cliente,
       CASE p.posicao WHEN 'A' THEN 'ABERTO' ELSE 'FATURADO' END AS situacao, round(v.valor - p.entrada, 2) AS valor
FROM at_pedido p
JOIN venda v ON v.codigo = p.codigo
LEFT JOIN cliente c ON c.codigo = v.resp
WHERE (p.posicao = 'V' OR p.posicao = 'A' AND p.dtentrega < :'hoje'::date)
  AND v.cancelado IS NULL AND coalesce(p.tipo, '') <> 'B' AND v.valor > p.entrada
  AND NOT EXISTS (SELECT FROM receber r WHERE r.processo = v.codigo AND titulo_de_venda(r) AND r.posicao <> 'CA')
ORDER BY 1, 2, 3;
\echo 'Até que F8 feche o pedido, ninguém o deve.'

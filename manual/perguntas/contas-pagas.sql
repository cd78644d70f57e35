-- "Quanto pagamos em dezembro, e a quem?"
\ir hoje.sql
\ir periodo.sql
SELECT p.dtquitado AS dia, c.nome AS fornecedor, d.docto, d.parcela, round(p.valor + p.descacres, 2) AS pago,
       round(sum(p.valor + p.descacres) OVER (), 2) AS total
FROM pago p
JOIN pagar d USING (codigo)
LEFT JOIN cliente c ON c.codigo = d.resp
WHERE p.dtquitado >= :'inicio' AND p.dtquitado < :'depois'
ORDER BY 1, 2;
\echo 'Compras à vista, que não deixam conta. O que veio em consignação está nelas, e não foi pago:'
SELECT c.codfil AS loja, f.nome AS fornecedor, round(sum(c.valortot), 2) AS pago_a_vista,
       round(sum(sum(c.valortot)) OVER (PARTITION BY c.codfil), 2) AS total
FROM compra c
LEFT JOIN cliente f ON f.codigo = c.fornec
WHERE c.posicao = 'F' AND c.pagto = 'V' AND c.dtentrada >= :'inicio' AND c.dtentrada < :'depois'
  AND NOT EXISTS (SELECT FROM pagar g WHERE g.processo = c.codigo AND g.fprocesso IS DISTINCT FROM 'F'
                  AND g.resp = c.fornec AND g.posicao <> 'CA')  -- a conta dela foi lançada assim mesmo
  AND NOT EXISTS (SELECT FROM icompra i WHERE i.codigo = c.codigo AND i.cfop % 1000 IN (201, 202, 410, 411))  -- um cliente devolveu
GROUP BY c.codfil, f.codigo
ORDER BY 1, 3 DESC;
\echo 'Falta o que se pagou da gaveta sem ter conta, como o gelo: sangrias.sql.'

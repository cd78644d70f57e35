-- "Quanto os clientes e as maquininhas pagaram em dezembro?"
\ir hoje.sql
\ir periodo.sql
SELECT p.dtquitado AS dia, c.nome AS cliente, d.docto, d.parcela, round(p.valor + p.descacres, 2) AS pago,
       round(sum(p.valor + p.descacres) OVER (), 2) AS total
FROM recebido p
JOIN receber d USING (codigo)
LEFT JOIN cliente c ON c.codigo = d.resp
WHERE p.dtquitado >= :'inicio' AND p.dtquitado < :'depois'
ORDER BY 1, 2;
\echo 'O dinheiro das vendas do caixa está em formas-de-pagamento.sql.'

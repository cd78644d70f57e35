-- "Quanto foi em dinheiro, no cartão e no fiado em dezembro?"
\ir hoje.sql
\ir periodo.sql
SELECT m.codfil AS loja, CASE grouping(m.pago_em) WHEN 1 THEN 'TOTAL' ELSE m.pago_em END AS pago_em,
       round(sum(m.valor) FILTER (WHERE m.movto = 'VE'), 2) AS vendas,
       round(sum(m.valor) FILTER (WHERE m.movto = 'RE'), 2) AS prestacoes,
       round(sum(m.valor) FILTER (WHERE m.movto = 'DV'), 2) AS devolucoes
FROM (SELECT *, CASE especie WHEN 'CT' THEN 'CARTAO E PIX' WHEN 'CC' THEN 'FIADO' WHEN 'CH' THEN 'CHEQUE'
                             WHEN 'TK' THEN 'TICKET' WHEN 'CR' THEN 'CREDITO USADO' WHEN 'TC' THEN 'CREDITO DADO'
                             ELSE 'DINHEIRO' END AS pago_em
      FROM movpdv
      WHERE movto IN ('VE', 'RE', 'DV') AND data >= :'inicio' AND data < :'depois') m
GROUP BY GROUPING SETS ((m.codfil, m.pago_em), (m.codfil))
ORDER BY 1, grouping(m.pago_em), 2;
\echo 'Faltam os pedidos pagos no escritório. Só o PIX: cartoes.sql.'
\ir caixas.sql

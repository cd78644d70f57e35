-- "Quem tirou dinheiro do caixa em dezembro?" O que saiu tem sinal de menos.
\ir hoje.sql
\ir periodo.sql
SELECT m.data, m.codfil AS loja, m.ncaixa AS caixa, CASE m.movto WHEN 'SA' THEN 'SANGRIA' ELSE 'SUPRIMENTO' END AS movimento,
       u.nome AS operador, s.nome AS liberou, round(m.valor, 2) AS valor, m.motivo
FROM movpdv m
LEFT JOIN usuario u ON u.codigo = m.coduser
LEFT JOIN usuario s ON s.codigo = m.codsup
WHERE m.movto IN ('SA', 'SU') AND m.data >= :'inicio' AND m.data < :'depois'
ORDER BY 1;
\ir caixas.sql

-- "O caixa bateu?" "De quem é a falta de sábado?" Sem datas são os últimos sete dias.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT f.data AS fechado, f.codfil AS loja, f.ncaixa AS caixa, u.nome AS operador, round(a.apurado, 2) AS apurado,
       round(f.contado, 2) AS contado, round(f.contado - a.apurado, 2) AS diferenca
FROM (SELECT data, codfil, ncaixa, controle, coduser, coalesce(sum(valor) FILTER (WHERE especie = 'DN'), 0) AS contado
      FROM movpdv
      WHERE movto = 'FE' AND data >= :'inicio' AND data < :'depois'
      GROUP BY 1, 2, 3, 4, 5) f
CROSS JOIN LATERAL (
    SELECT coalesce(sum(m.valor), 0) AS apurado
    FROM movpdv m
    LEFT JOIN venda v ON v.codigo = m.processo AND m.movto = 'VE-'
    WHERE m.codfil = f.codfil AND m.ncaixa = f.ncaixa AND m.controle = f.controle
      AND m.data BETWEEN f.data - interval '30 days' AND f.data  -- um caixa trocado conta de novo desde 1
      AND m.movto <> 'FE' AND m.especie IN ('DN', 'TR', 'CS')    -- dinheiro, troco, e dinheiro dado no cartão
      AND (m.movto <> 'VE-' OR v.cancelado > f.data)) a
LEFT JOIN usuario u ON u.codigo = f.coduser
ORDER BY 1;
\echo 'Uma diferença de 0 pode ser de um caixa que ninguém contou: só o fechamento impresso diz.'
\echo 'O operador é quem fechou. Outros podem ter vendido ali antes.'
\echo 'Se o escritório cancelou uma venda antes do fechamento, vale o impresso.'
\ir caixas.sql

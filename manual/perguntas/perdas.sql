-- "Quanto jogamos fora em dezembro?" "Quanta carne a cozinha pegou?"
\ir hoje.sql
\ir periodo.sql
SELECT m.codfil AS loja, t.nome AS movimento, e.nome AS produto, trim_scale(-sum(r.quant)) AS saiu,
       round(-sum(r.quant * r.custo), 2) AS custou,
       round(-sum(sum(r.quant * r.custo)) OVER (PARTITION BY m.codfil, t.codigo), 2) AS total
FROM movintc m
JOIN movint t ON t.codigo = m.movint
JOIN razaloja r ON r.processo = m.codigo::text AND r.movto = 'MI'
JOIN estoque e ON e.codigo = r.codigo
WHERE m.movint IN (1, 10) AND m.emissao >= :'inicio' AND m.emissao < :'depois'
GROUP BY m.codfil, t.codigo, e.codigo
HAVING sum(r.quant) <> 0  -- o estornado
ORDER BY 1, 2, 5 DESC, 3;
\echo 'O que não tem custo no cadastro está com 0,00. O que se perdeu na desossa:'
SELECT b.codfil AS loja, e.nome AS carcaca, trim_scale(sum(b.perda)) AS quilos, round(sum(k.custou), 2) AS custou
FROM est_mov_abate b
CROSS JOIN LATERAL (SELECT -sum(r.quant * r.unitario) AS custou, max(r.codigo) FILTER (WHERE r.movto = 'PA') AS codigo
                    FROM razaloja r WHERE r.processo = b.codigo::text AND r.movto IN ('PA', 'RA')) k
JOIN estoque e ON e.codigo = k.codigo
WHERE b.posicao = 'F' AND b.data >= :'inicio' AND b.data < :'depois'
GROUP BY b.codfil, e.codigo
ORDER BY 1, 2;

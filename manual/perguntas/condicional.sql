-- "Quem está com roupa nossa em casa?"
\ir hoje.sql
SELECT m.emissao::date AS desde, c.nome AS cliente, e.nome AS produto, trim_scale(-sum(r.quant)) AS levou
FROM movintc m
JOIN razaloja r ON r.processo = m.codigo::text AND r.movto = 'MI'
JOIN estoque e ON e.codigo = r.codigo
LEFT JOIN cliente c ON c.codigo = m.resp
WHERE m.movint = 5  -- CONDICIONAL
GROUP BY m.codigo, c.codigo, e.codigo
HAVING sum(r.quant) <> 0
ORDER BY 1, 2, 3;
\echo 'Quem já comprou continua aqui até que cada linha seja estornada com F3.'
\echo 'Até lá a mercadoria saiu duas vezes do estoque.'

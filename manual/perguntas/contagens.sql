-- "Contei, e quanto falta?" "Quanto nos furtaram este ano?"
-- O que falta tem sinal de menos. Sem datas são os últimos sete dias.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT r.codfil AS loja, e.codigo, e.nome, trim_scale(sum(r.quant)) AS diferenca,
       round(sum(r.quant * r.custo), 2) AS valor, round(sum(sum(r.quant * r.custo)) OVER (PARTITION BY r.codfil), 2) AS total
FROM razaloja r
JOIN estoque e ON e.codigo = r.codigo
WHERE r.movto = 'BL' AND coalesce(r.ocorrido, r.data) >= :'inicio' AND coalesce(r.ocorrido, r.data) < :'depois'
GROUP BY r.codfil, e.codigo
HAVING sum(r.quant) <> 0
ORDER BY 1, 5, 3;
\echo 'A primeira contagem de um produto é tudo o que havia dele: comece depois dela. Falta o que ninguém contou.'

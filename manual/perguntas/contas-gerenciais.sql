-- "Quanto gastei de luz?", numa loja com o bloco "gerencial".
\ir hoje.sql
\ir periodo.sql
SELECT k.conta, k.nome, round(sum(CASE i.movto WHEN 'C' THEN i.valor ELSE -i.valor END), 2) AS saldo
FROM gr_arqi i
JOIN gr_arq a ON a.codigo = i.codigo AND a.posicao <> 'C'
LEFT JOIN gr_placon k ON k.codigo = i.conta2
WHERE a.diario >= :'inicio' AND a.diario < :'depois'
GROUP BY 1, 2
ORDER BY 1;
\echo 'Só há o que o escritório quitou.'

-- "Quanto devia haver no cofre?" É o que saiu das gavetas, menos o que entrou nelas. Sem datas são os últimos sete dias.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT codfil AS loja, data::date AS dia, round(sum(CASE movto WHEN 'FE' THEN valor ELSE -valor END), 2) AS para_o_cofre
FROM movpdv
WHERE especie = 'DN' AND movto IN ('AB', 'SU', 'SA', 'FE') AND data >= :'inicio' AND data < :'depois'
GROUP BY 1, 2
ORDER BY 1, 2;
\echo 'Cada sangria conta como posta no cofre, e cada suprimento como tirado dele. Os motivos: sangrias.sql.'
\echo 'Onde ninguém contou o dinheiro, vale o apurado. De um caixa ainda aberto falta o fechamento.'

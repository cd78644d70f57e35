-- "Quanto devia haver no cofre?" É o que saiu das gavetas, menos o que entrou nelas, somado desde o primeiro dia.
-- Comece no dia depois do último depósito no banco: -v de=04/01/2027 -v ate=hoje. Sem datas são os últimos sete dias.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT codfil AS loja, data::date AS dia, round(sum(CASE movto WHEN 'FE' THEN valor ELSE -valor END), 2) AS para_o_cofre,
       round(sum(sum(CASE movto WHEN 'FE' THEN valor ELSE -valor END)) OVER (PARTITION BY codfil ORDER BY data::date), 2) AS somando
FROM movpdv
WHERE especie = 'DN' AND movto IN ('AB', 'SU', 'SA', 'FE') AND data >= :'inicio' AND data < :'depois'
GROUP BY 1, 2
ORDER BY 1, 2;
\echo 'Cada sangria conta como posta no cofre, e cada suprimento como tirado dele. Os motivos: sangrias.sql.'
\echo 'Onde ninguém contou o dinheiro, vale o apurado. De um caixa ainda aberto falta o fechamento.'
\ir caixas.sql

-- "O que vendo sem lucro?" É o que rende menos de 10% sobre o custo.
-- Para outra loja, ou outro limite: -v loja=2 -v margem=20.
\ir hoje.sql
\if :{?loja}
\else
    \set loja 1
\endif
\if :{?margem}
\else
    \set margem 10
\endif
SELECT clock_timestamp()::timestamp AS agora \gset
SELECT e.codigo, e.nome, trim_scale(e.custo) AS custo, round(coalesce(p.promocv, e.venda), 2) AS venda,
       p.data2::date AS promocao_ate, round((coalesce(p.promocv, e.venda) / e.custo - 1) * 100, 1) AS sobre_o_custo
FROM function_estoque_auxiliar(:'loja') e
LEFT JOIN LATERAL promocao_da_loja(e.codigo, :'loja', :'agora') p ON true
WHERE e.situacao = 'A' AND e.custo > 0 AND e.venda > 0 AND coalesce(p.promocv, e.venda) < e.custo * (1 + :'margem'::numeric / 100)
ORDER BY sobre_o_custo, e.nome;
\echo 'Falta o que não tem custo: cadastro.sql. Os preços por quantidade: leve-mais.sql.'

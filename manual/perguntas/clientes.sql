-- "Quem compra mais?" "Quem sumiu?" Para a segunda: -v por=ultima. Sem datas é o último ano.
\ir hoje.sql
SELECT :'hoje'::date - 364 AS desde \gset
\ir periodo.sql
\ir vendido.sql
\if :{?por}
\else
    \set por valor
\endif
SELECT c.codigo, c.nome, c.fone1 AS telefone, count(*) AS vezes, round(sum(v.valor), 2) AS comprou,
       max(v.data)::date AS ultima
FROM vendida v
JOIN cliente c ON c.codigo = v.resp
WHERE v.data >= :'inicio' AND v.data < :'depois' AND c.codigo <> 999999
GROUP BY c.codigo
ORDER BY CASE :'por' WHEN 'ultima' THEN max(v.data)::date END, comprou DESC;
\echo 'O que voltou não está descontado. Faltam os pedidos em aberto, e quem não comprou no período.'
\echo 'Faltam também as vendas sem o nome do cliente, como todas as de F8.'
\ir caixas.sql

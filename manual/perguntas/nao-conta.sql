-- O que as vendas e o lucro ainda não contam. É lido por eles.
\if :{?periodo}
\else
    \ir hoje.sql
    \ir periodo.sql
\endif
\echo 'Faltam acima os pedidos em aberto. Cada um conta no dia em que foi feito, depois de faturado ou fechado:'
SELECT v.codfil AS loja, count(*) AS pedidos_em_aberto, round(sum(v.valor), 2) AS valor
FROM venda v
JOIN at_pedido p ON p.codigo = v.codigo
WHERE v.data >= :'inicio' AND v.data < :'depois' AND v.cancelado IS NULL
  AND p.posicao IN ('A', 'X') AND coalesce(p.tipo, '') <> 'B'
GROUP BY 1
ORDER BY 1;
\ir caixas.sql

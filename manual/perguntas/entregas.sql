-- "Quantos bolos de chocolate para sábado?" "Quantos frangos asso?" "O que o caminhão leva?"
-- São os próximos 7 dias. Para mais: -v dias=15.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 7
\endif
SELECT p.dtentrega AS dia, v.codfil AS loja, e.nome AS produto, trim_scale(sum(i.quant)) AS quantidade,
       count(DISTINCT v.codigo) AS pedidos
FROM at_pedido p
JOIN venda v ON v.codigo = p.codigo
CROSS JOIN linhas_da_venda(v.codigo) i
JOIN estoque e ON e.codigo = i.codigo
WHERE (p.posicao IN ('A', 'V') OR p.posicao = 'F' AND p.dtstatus < p.dtentrega)
  AND coalesce(p.entrega, '') <> 'F' AND v.cancelado IS NULL
  AND p.dtentrega BETWEEN :'hoje'::date AND :'hoje'::date + :'dias'::integer
GROUP BY p.dtentrega, v.codfil, e.codigo
ORDER BY 1, 2, 3;
\echo 'Só há pedidos, de hoje em diante: faltam os atrasados, os DAVs e as vendas do caixa.'

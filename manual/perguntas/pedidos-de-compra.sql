-- "O que a fábrica ainda não mandou?"
\ir hoje.sql
SELECT p.codfil AS loja, p.codigo AS pedido, f.nome AS fornecedor, e.nome AS produto,
       trim_scale(i.pediu - coalesce(r.veio, 0)) AS falta
FROM pedido p
JOIN (SELECT codigo, codprod, sum(quant * fator_da_embalagem(fator)) AS pediu FROM ipedido GROUP BY 1, 2) i
  ON i.codigo = p.codigo
LEFT JOIN (SELECT c.npedido, k.codprod, sum(k.quant * fator_da_embalagem(k.fator)) AS veio
           FROM compra c JOIN icompra k ON k.codigo = c.codigo
           WHERE c.posicao = 'F' GROUP BY 1, 2) r ON r.npedido = p.codigo AND r.codprod = i.codprod
JOIN estoque e ON e.codigo = i.codprod
LEFT JOIN cliente f ON f.codigo = p.fornec
WHERE p.posicao IN ('A', 'P') AND i.pediu > coalesce(r.veio, 0)
ORDER BY 1, 2, 4;
\echo 'Só desconta o recebimento que tem o número do pedido em "Pedido". A Movimentação Interna não desconta nada.'
\echo 'Este comando desiste do resto do pedido 12:'
\echo '  psql -c "UPDATE pedido SET posicao = \'C\' WHERE codigo = 12"'

-- "Quanto valia o estoque em 31/12?" É o fim do dia "ate". Com um custo em cada loja: -v custo_da_loja=true.
\if :{?custo_da_loja}
\else
    \set custo_da_loja false
\endif
\ir hoje.sql
\ir periodo.sql
\echo 'No fim do último dia:'
SELECT l.codigo AS loja, e.codigo, e.nome, e.codncm AS ncm, e.un, trim_scale(sum(i.qt)) AS tem, trim_scale(max(i.ct)) AS custo,
       round(sum(i.qt) * max(i.ct), 2) AS vale,
       sum(round(sum(i.qt) * max(i.ct), 2)) OVER (PARTITION BY l.codigo) AS total
FROM filiais l
CROSS JOIN usp_Inventario(:'depois'::timestamp - interval '1 second', l.codigo, 1, :'custo_da_loja') i
JOIN estoque e ON e.codigo = i.codigo
GROUP BY l.codigo, e.codigo
HAVING sum(i.qt) > 0
ORDER BY 1, e.nome;
\echo 'Falta o que está emprestado, a caminho de outra loja, ou abaixo de zero. O que está aqui em consignação conta.'
\echo 'Falta também a mercadoria dos pedidos sem NF-e, que é da loja até ela. O contador soma a que já tinha chegado:'
SELECT v.codfil AS loja, e.codigo, e.nome, trim_scale(sum(i.quant)) AS a_entregar, round(sum(i.quant * i.custo), 2) AS vale
FROM venda v
JOIN at_pedido p ON p.codigo = v.codigo
LEFT JOIN LATERAL usp_NfVinculada(v.codigo) n ON true
CROSS JOIN linhas_da_venda(v.codigo) i
JOIN estoque e ON e.codigo = i.codigo AND e.tipo NOT IN ('07', '08', '09')
WHERE v.flagvnd = 'PE' AND v.data >= :'depois'::date - 366 AND v.data < :'depois'
  AND (n.emissao >= :'depois'  -- ou sem NF-e, e fechado ou cancelado depois
       OR n.codigo IS NULL AND (p.posicao = 'A' OR p.dtstatus >= :'depois'))
GROUP BY v.codfil, e.codigo
ORDER BY 1, 3;

-- "Quanto vendemos ontem, tirado o que voltou?" "Que loja vendeu mais?" "Quanto pago de comissão à Bia?"
\ir hoje.sql
\ir periodo.sql
\ir vendido.sql
SELECT l.codfil AS loja, l.vendedor,
       CASE grouping(l.vendedor) WHEN 1 THEN 'TOTAL' ELSE coalesce(max(f.nome), 'SEM VENDEDOR') END AS nome,
       round(sum(l.vendido), 2) AS vendas, round(sum(l.acrescimo), 2) AS acrescimos_nelas,
       round(sum(l.devolvido), 2) AS devolvido, round(sum(l.vendido - l.devolvido), 2) AS ficou
FROM (SELECT codfil, vendedor, valor AS vendido, greatest(descacres, 0) AS acrescimo, 0 AS devolvido
      FROM vendida
      WHERE data >= :'inicio' AND data < :'depois'
      UNION ALL
      SELECT codfil, vendedor, 0, 0, valor
      FROM devolvida
      WHERE emissao >= :'inicio' AND emissao < :'depois') l
LEFT JOIN at_funario f ON f.codigo = l.vendedor
GROUP BY GROUPING SETS ((l.codfil, l.vendedor), (l.codfil))
ORDER BY 1, 2;
\echo 'O que voltou sem cupom, ou por uma NF-e de devolução, está em SEM VENDEDOR: não sai da comissão de ninguém.'
\ir nao-conta.sql

-- "Quanto a loja faturou, para o Simples?" "Quanto disso é monofásico?" "O que é produção própria?"
\ir hoje.sql
\ir periodo.sql
\ir vendido.sql
SELECT l.codfil AS loja,
       CASE WHEN e.un = 'SE' OR e.tipo = '09' THEN 'SERVICO' WHEN e.tipo = '04' THEN 'PRODUCAO PROPRIA' ELSE 'REVENDA' END AS atividade,
       CASE e.icms_sai WHEN 'F' THEN 'COM ST' WHEN 'I' THEN 'ISENTO' WHEN 'N' THEN 'NAO TRIBUTADO' ELSE 'TRIBUTADO' END AS icms,
       CASE t.saida WHEN '04' THEN 'MONOFASICO' WHEN '05' THEN 'COM ST' ELSE 'TRIBUTADO' END AS pis_cofins,
       round(sum(l.vendido), 2) AS vendido, round(sum(l.devolvido), 2) AS devolvido,
       round(sum(l.vendido - l.devolvido), 2) AS receita,
       round(sum(sum(l.vendido - l.devolvido)) OVER (PARTITION BY l.codfil), 2) AS total
FROM (SELECT v.codfil, i.codigo, i.liquido * v.valor / nullif(v.valor - v.descacres, 0) AS vendido, 0 AS devolvido
      FROM venda v
      LEFT JOIN at_pedido p ON p.codigo = v.codigo
      LEFT JOIN LATERAL (SELECT emissao FROM usp_NfVinculada(v.codigo) WHERE v.flagvnd = 'PE') n ON true
      CROSS JOIN linhas_da_venda(v.codigo) i
      WHERE v.cancelado IS NULL AND coalesce(p.tipo, '') <> 'B'
        AND (n.emissao IS NOT NULL OR coalesce(p.posicao, '') NOT IN ('A', 'X'))
        AND (v.data >= :'inicio' OR v.flagvnd = 'PE' AND v.data >= :'inicio'::date - 365) AND v.data < :'depois'
        AND coalesce(n.emissao, v.data) >= :'inicio' AND coalesce(n.emissao, v.data) < :'depois'
      UNION ALL
      SELECT codfil, codigo, 0, valor
      FROM devolvida
      WHERE emissao >= :'inicio' AND emissao < :'depois') l
LEFT JOIN estoque e USING (codigo)
LEFT JOIN piscof t ON t.codigo = e.piscof
GROUP BY 1, 2, 3, 4
ORDER BY 1, 2, 3, 4;
\echo 'Um pedido conta no mês da sua última NF-e: em vendas.sql, no dia em que foi feito.'
\echo 'As notas somam mais, pois o que voltou no caixa não tem nota: devolucoes.sql.'
\echo 'As classes vêm do cadastro. O contador diz quais são, e um comando as dá de uma vez, aqui às cervejas e aos livros:'
\echo '  psql -c "UPDATE estoque SET piscof = 4 WHERE codncm LIKE \'2203%\'"'
\echo '  psql -c "UPDATE estoque SET icms_sai = \'I\' WHERE codncm LIKE \'4901%\'"'
\ir caixas.sql

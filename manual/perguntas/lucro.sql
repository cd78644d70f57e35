-- "Quanto ganhei com a cerveja?" "Quanto rendeu a perfumaria?" "Quantos sonhos vendi no sábado?"
-- É por grupo. Com -v por=produto é por produto.
\ir hoje.sql
\ir periodo.sql
\ir vendido.sql
\if :{?por}
\else
    \set por grupo
\endif
SELECT l.codfil AS loja, CASE :'por' WHEN 'produto' THEN e.nome ELSE coalesce(g.nome, 'SEM GRUPO') END AS nome,
       trim_scale(sum(l.quant)) AS quantidade, round(sum(l.valor), 2) AS vendeu,
       round(sum(l.valor - l.custo), 2) AS ganhou, round(sum(l.valor) FILTER (WHERE l.custo = 0), 2) AS sem_custo,
       round(sum(sum(l.valor)) OVER (PARTITION BY l.codfil), 2) AS loja_vendeu,
       round(sum(sum(l.valor - l.custo)) OVER (PARTITION BY l.codfil), 2) AS loja_ganhou
FROM (SELECT v.codfil, i.codigo, i.quant, i.liquido * v.valor / nullif(v.valor - v.descacres, 0) AS valor,
             i.quant * i.custo AS custo
      FROM vendida v
      CROSS JOIN linhas_da_venda(v.codigo) i
      WHERE v.data >= :'inicio' AND v.data < :'depois'
      UNION ALL
      SELECT codfil, codigo, -quant, -valor, -quant * custo
      FROM devolvida
      WHERE emissao >= :'inicio' AND emissao < :'depois') l
LEFT JOIN estoque e USING (codigo)
LEFT JOIN subgrupo s ON s.codigo = e.subgrupo
LEFT JOIN grupo g ON g.codigo = s.grupo
GROUP BY 1, 2
ORDER BY 1, 4 DESC, 2;
\echo 'O que não tem custo parece lucro inteiro: é o de "sem_custo".'
\echo 'Ainda sai do que ganhou, além de aluguel, salários e contas:'
SELECT loja, custo, round(sum(valor), 2) AS valor
FROM (SELECT m.codfil AS loja, t.nome AS custo, -r.quant * r.custo AS valor
      FROM movintc m
      JOIN movint t ON t.codigo = m.movint
      JOIN razaloja r ON r.processo = m.codigo::text AND r.movto = 'MI'
      WHERE m.movint IN (1, 10, 11) AND m.emissao >= :'inicio' AND m.emissao < :'depois'  -- PERDA, MATERIAL USADO, PRODUCAO
      UNION ALL
      SELECT v.codfil, 'BRINDES', i.quant * i.custo
      FROM venda v
      JOIN at_pedido p ON p.codigo = v.codigo AND p.tipo = 'B' AND p.posicao NOT IN ('A', 'X')
      CROSS JOIN linhas_da_venda(v.codigo) i
      WHERE v.data >= :'inicio' AND v.data < :'depois' AND v.cancelado IS NULL
      UNION ALL
      SELECT b.codfil, 'PERDA NA DESOSSA', -r.quant * r.unitario
      FROM est_mov_abate b
      JOIN razaloja r ON r.processo = b.codigo::text AND r.movto IN ('PA', 'RA')
      WHERE b.posicao = 'F' AND b.data >= :'inicio' AND b.data < :'depois'
      UNION ALL
      SELECT r.codfil, 'TAXA DOS CARTOES',
             i.valor * coalesce(nullif(CASE WHEN i.condicao IN ('2', 'P') THEN a.taxap END, 0), a.taxa) / 100
      FROM icartao i
      JOIN receber r ON r.codigo = i.codreceber
      JOIN admc a ON a.codigo = i.admc
      WHERE i.posicao = 'F' AND r.emissao >= :'inicio' AND r.emissao < :'depois') c
GROUP BY 1, 2
HAVING sum(valor) <> 0
ORDER BY 1, 2;
\echo 'PRODUCAO tem sinal de menos: é o que se fez do material. Sai também o que falta nas contagens: contagens.sql.'
\echo 'A taxa dos cartões é a do cartoes.csv. Falta a dos que passaram no TEF por troca de arquivos.'
\ir nao-conta.sql

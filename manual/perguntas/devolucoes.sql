-- "Quanto voltou em trocas e devoluções?" A chave é a da nota que tinha vendido a mercadoria.
\ir hoje.sql
\ir periodo.sql
SELECT d.codfil AS loja, d.emissao::date AS dia, c.nome AS cliente, round(d.valor, 2) AS valor, v.nfce_chv AS chave_da_venda,
       sum(round(d.valor, 2)) OVER (PARTITION BY d.codfil) AS total
FROM devoluc d
LEFT JOIN venda v ON v.codigo = d.nvenda
LEFT JOIN cliente c ON c.codigo = d.resp
WHERE d.posicao = 'F' AND v.flagvnd IS DISTINCT FROM 'PE' AND d.emissao >= :'inicio' AND d.emissao < :'depois'
  AND EXISTS (SELECT FROM razaloja r JOIN estoque e ON e.codigo = r.codigo  -- serviço não tem nota
              WHERE r.processo = d.codigo::text AND r.movto = 'DV' AND e.un <> 'SE' AND e.tipo <> '09')
ORDER BY 1, 2;
\echo 'Faltam as de pedidos e de serviços, as da Movimentação Interna, e as que vieram com a NF-e do cliente.'

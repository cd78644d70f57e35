-- "Quanto o mecânico fez de mão de obra?" "Quanto pago ao montador?" "Quantos banhos cada um deu?"
\ir hoje.sql
\ir periodo.sql
SELECT f.funario AS codigo, u.nome AS quem_fez, e.nome AS servico, trim_scale(sum(i.quant)) AS vezes,
       round(sum(s.valor / f.partes), 2) AS valor, round(sum(sum(s.valor / f.partes)) OVER (PARTITION BY f.funario), 2) AS total
FROM venda v
CROSS JOIN linhas_da_venda(v.codigo) i
CROSS JOIN LATERAL (SELECT i.liquido * v.valor / nullif(v.valor - v.descacres, 0)) s (valor)
JOIN (SELECT *, count(*) OVER (PARTITION BY razaloja) AS partes FROM razaloja_fu) f ON f.razaloja = i.chavepri
LEFT JOIN estoque e ON e.codigo = i.codigo
LEFT JOIN at_funario u ON u.codigo = f.funario
WHERE v.cancelado IS NULL AND v.data >= :'inicio' AND v.data < :'depois'
GROUP BY 1, 2, 3
ORDER BY 1, 3;
\echo 'O serviço de dois é dividido por igual. O que voltou não está descontado.'
\echo 'Faltam os vendidos sem dizer quem fez, como os dos pedidos.'
\ir caixas.sql

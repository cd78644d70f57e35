-- "Que ofertas de leve 3, pague 2 ainda valem?"
\ir hoje.sql
SELECT e.codigo, e.nome, round(e.custo, 2) AS custo, round(e.venda, 2) AS venda, trim_scale(q.quant) AS a_partir_de,
       round(preco_por_quantidade(e.venda, q.valor, q.percdesc), 2) AS cada
FROM est_precoporquant q
JOIN estoque e ON e.codigo = q.codprod
WHERE e.situacao = 'A'
ORDER BY e.nome, q.quant;
\echo 'Estes preços não têm fim. Para tirar um: no cadastro do produto, Ctrl+U e F3.'

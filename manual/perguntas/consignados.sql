-- "Quanto devo ao ourives, pelo que vendi dele?"
\if :{?fornecedor}
\else
    \echo 'Diga qual: -v fornecedor=7'
    \quit
\endif
\ir hoje.sql
\ir periodo.sql
SELECT e.codigo, e.nome, trim_scale(-sum(r.quant)) AS vendeu, round(-sum(r.quant * r.custo), 2) AS devemos,
       sum(round(-sum(r.quant * r.custo), 2)) OVER () AS total
FROM razaloja r
JOIN estoque e ON e.codigo = r.codigo
WHERE left(r.movto, 2) IN ('VE', 'DV')
  AND coalesce(r.ocorrido, r.data) >= :'inicio' AND coalesce(r.ocorrido, r.data) < :'depois'
  AND e.codigo IN (SELECT i.codprod FROM compra c JOIN icompra i ON i.codigo = c.codigo
                   WHERE c.fornec = :'fornecedor' AND c.posicao = 'F')
GROUP BY e.codigo
HAVING sum(r.quant) <> 0
ORDER BY e.nome;
\echo 'Conta também a peça destes produtos que veio com nota já paga, ou de outro fornecedor.'
\echo 'Só está descontado o que voltou no caixa. Pague por Lançamento Avulso a Pagar.'

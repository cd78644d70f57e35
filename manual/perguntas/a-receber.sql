-- "Quanto entra de carnê?" São 7 dias, e o que já venceu. Para mais: -v dias=30.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 7
\endif
SELECT p.vencto, c.nome AS cliente, p.docto, round(p.valorab, 2) AS falta, round(sum(p.valorab) OVER (), 2) AS total
FROM receber p
LEFT JOIN cliente c ON c.codigo = p.resp
WHERE p.posicao = 'AB' AND p.vencto <= :'hoje'::date + :'dias'::integer
ORDER BY 1, 2;
\echo 'As maquininhas e os cheques estão na lista, e o que está atrasado também.'

-- "Que contas vencem esta semana?" São 7 dias, e o que já venceu. Para mais: -v dias=30.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 7
\endif
SELECT p.vencto, c.nome AS fornecedor, p.docto, round(p.valorab, 2) AS falta, round(sum(p.valorab) OVER (), 2) AS total
FROM pagar p
LEFT JOIN cliente c ON c.codigo = p.resp
WHERE p.posicao = 'AB' AND p.vencto <= :'hoje'::date + :'dias'::integer
ORDER BY 1, 2;
\echo 'Faltam as contas do programa anterior, até que alguém as digite.'

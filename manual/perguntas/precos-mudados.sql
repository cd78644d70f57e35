-- "Quem mudou os preços?" "Tudo custa 10,00!" São os últimos 7 dias. Para mais: -v dias=30.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 7
\endif
SELECT e.dtultvnd AS quando, u.nome AS usuario, count(*) AS produtos,
       min(e.nome || ', de ' || round(e.ultvenda, 2) || ' para ' || round(e.venda, 2)) AS um_deles
FROM estoque e
LEFT JOIN usuario u ON u.codigo = e.usrultvnd
WHERE e.dtultvnd >= :'hoje'::date - :'dias'::integer
GROUP BY 1, 2
ORDER BY 1;
\echo 'Só há a última mudança de cada produto. Um comando a desfaz: cuidar.md, "Preços errados de uma vez".'

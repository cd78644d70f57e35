-- "Quanto cada funcionário da firma deve?"
\if :{?cliente}
\else
    \echo 'Diga qual firma: -v cliente=120'
    \quit
\endif
\ir hoje.sql
\ir periodo.sql
SELECT coalesce(d.nome, 'SEM NOME') AS funcionario, round(sum(r.valorab), 2) AS deve,
       round(sum(sum(r.valorab)) OVER (), 2) AS total
FROM receber r
LEFT JOIN venda v ON v.codigo = r.processo AND titulo_de_venda(r)
LEFT JOIN clidep d ON d.codigo = v.clidep
WHERE r.resp = :'cliente' AND r.posicao = 'AB' AND r.emissao >= :'inicio' AND r.emissao < :'depois'
GROUP BY d.codigo
ORDER BY 1;
\echo 'Só há o que foi comprado no período.'
\echo 'SEM NOME é o que foi vendido sem escolher o dependente, ou lançado no escritório.'

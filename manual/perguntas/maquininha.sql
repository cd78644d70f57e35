-- "Quanto a maquininha deposita amanhã?" Para outro dia: -v de=05/01/2027.
\ir hoje.sql
SELECT :'hoje'::date + 1 AS desde \gset
\ir periodo.sql
SELECT r.codfil AS loja, r.emissao::date AS passado, a.nome AS cartao, i.autorizacao, round(i.valor, 2) AS valor,
       d.sem_a_taxa, sum(d.sem_a_taxa) OVER (PARTITION BY r.codfil, a.codigo) AS total
FROM icartao i
JOIN receber r ON r.codigo = i.codreceber
LEFT JOIN admc a ON a.codigo = i.admc
CROSS JOIN LATERAL (
    SELECT round(i.valor * (1 - coalesce(nullif(CASE WHEN i.condicao IN ('2', 'P') THEN a.taxap END, 0), a.taxa, 0) / 100), 2)
) d (sem_a_taxa)
WHERE i.posicao = 'F' AND r.vencto >= :'inicio' AND r.vencto < :'depois'
ORDER BY 1, 3, 2, 4;
\echo 'Faltam os cartões do TEF por troca de arquivos, e o que foi lançado avulso, como o sinal de um pedido.'
\echo 'Se a maquininha paga todas as parcelas de uma vez, ela precisa de 0 em "dias", no cartoes.csv.'
\ir caixas.sql

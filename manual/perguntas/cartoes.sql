-- "O PIX do dia 15 bate com o banco?" "Quanto entrou de PIX em dezembro?"
\ir hoje.sql
\ir periodo.sql
SELECT r.codfil AS loja, r.emissao::date AS passado, a.nome AS cartao, i.autorizacao, count(*) AS parcelas,
       round(sum(i.valor), 2) AS valor,
       sum(round(sum(i.valor), 2)) OVER (PARTITION BY r.codfil, r.emissao::date, a.codigo) AS total_do_dia,
       sum(round(sum(i.valor), 2)) OVER (PARTITION BY r.codfil, a.codigo) AS total_do_periodo
FROM icartao i
JOIN receber r ON r.codigo = i.codreceber
LEFT JOIN admc a ON a.codigo = i.admc
WHERE i.posicao = 'F' AND r.emissao >= :'inicio' AND r.emissao < :'depois'
GROUP BY r.codfil, r.emissao::date, a.codigo, i.autorizacao, i.nvenda, i.codop_dopaf
ORDER BY 1, 2, 3, 4;
\echo 'Faltam os cartões do TEF por troca de arquivos, e o que foi lançado avulso, como o sinal de um pedido.'
\ir caixas.sql

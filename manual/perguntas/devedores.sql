-- "Quem está atrasado, e desde quando?" "Quem deve fiado?" "Quanto temos a receber deles?"
\ir hoje.sql
SELECT r.resp AS cliente, c.nome, c.fone1 AS telefone, round(sum(r.valorab), 2) AS deve,
       round(sum(r.valorab) FILTER (WHERE r.vencto < :'hoje'), 2) AS atrasado,
       min(r.vencto) FILTER (WHERE r.vencto < :'hoje') AS desde, round(sum(sum(r.valorab)) OVER (), 2) AS todos_devem
FROM receber r
JOIN cliente c ON c.codigo = r.resp
WHERE r.posicao = 'AB' AND especie_do_titulo(r) <> 'CT'  -- CT: quem deve é a maquininha
GROUP BY r.resp, c.codigo
ORDER BY desde, c.nome;
\echo 'Um boleto ou cheque que o banco já pagou conta até a Quitação a Receber. O que a loja deve a eles: creditos.sql.'
\echo 'Pedidos que ninguém cobrou:'
\ir pedidos-sem-cobranca.sql

-- "Sobraram 480,00 no caixa." "Onde está o sinal do bolo?" Sem datas são os últimos sete dias.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT d.dia::date AS dia, v.codfil AS loja, v.codoff AS pedido, c.nome AS cliente, u.nome AS operador, d.como,
       round(d.valor, 2) AS valor
FROM at_pedido p
JOIN venda v ON v.codigo = p.codigo
CROSS JOIN LATERAL (VALUES
    (v.data, 'ENTRADA', p.entrada),
    (p.dtstatus, 'FECHAMENTO', (SELECT sum(g.valor) FROM at_pedpg g WHERE g.codigo = p.codigo AND g.especie = 'DN'))
) d (dia, como, valor)
LEFT JOIN cliente c ON c.codigo = v.resp
LEFT JOIN usuario u ON u.codigo = p.coduser
WHERE p.posicao <> 'X' AND v.cancelado IS NULL AND d.valor > 0 AND d.dia >= :'inicio' AND d.dia < :'depois'
ORDER BY 1, 3;
\echo 'Nada disto está no fechamento de um caixa. O que entrou numa gaveta precisa de um Suprimento: sangrias.sql.'
\echo 'A entrada pode ter vindo por cartão ou PIX. O dia do fechamento muda, se o pedido muda depois.'

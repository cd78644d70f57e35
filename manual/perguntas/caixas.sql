-- "Que caixa não manda as vendas?" "Por que falta a venda do caixa 3?"
\ir hoje.sql
\echo 'Até quando cada caixa mandou as vendas:'
SELECT m.codfil AS loja, m.ncaixa AS caixa, max(m.data) AS enviou_ate, max(l.pendente) AS falta_desde
FROM movpdv m
LEFT JOIN sys_pdvlog l ON l.codfil = m.codfil AND l.ncaixa = m.ncaixa
WHERE m.data >= :'hoje'::date - 90
GROUP BY 1, 2
ORDER BY 1, 2;
\echo 'Um caixa atrasado está sem o servidor, ou ninguém o usou. No caixa: Off-Line, Modo On-Line.'

-- "Quanto devemos em trocas?"
\ir hoje.sql
SELECT k.resp AS cliente, c.nome, round(sum(k.valorab), 2) AS credito, round(sum(sum(k.valorab)) OVER (), 2) AS total
FROM credito k
LEFT JOIN cliente c ON c.codigo = k.resp
WHERE k.posicao = 'AB'
GROUP BY 1, 2
ORDER BY 2;

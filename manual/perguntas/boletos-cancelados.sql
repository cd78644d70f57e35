-- "Que boletos aviso ao banco hoje?" Sem datas é desde o último dia útil.
\ir hoje.sql
SELECT dia - CASE extract(isodow FROM dia) WHEN 1 THEN 3 WHEN 7 THEN 2 ELSE 1 END AS desde
FROM (SELECT :'hoje'::date AS dia) hoje \gset
\ir periodo.sql
SELECT b.dtstatus AS cancelado, k.nome AS conta, b.nossonum, r.resp AS cliente, c.nome, round(b.valor, 2) AS valor
FROM recbo b
LEFT JOIN chpagb k ON k.codigo = b.banco
LEFT JOIN receber r ON r.codigo = b.codrec
LEFT JOIN cliente c ON c.codigo = r.resp
WHERE b.posicao = 'C' AND b.codrec > 0 AND b.dtstatus >= :'inicio' AND b.dtstatus < :'depois'
ORDER BY b.banco, b.nossonum;
\echo 'Avise o banco de cada um, ou ele cobra de novo.'
\echo 'Avise também destes, se foram pagos na loja e não no banco. O escritório os quitou em "Dinheiro":'
SELECT q.dtstatus::date AS baixado, k.nome AS conta, b.nossonum, r.resp AS cliente, c.nome,
       round(q.valor + q.descacres, 2) AS valor
FROM recbo b
JOIN receber r ON r.codigo = b.codrec AND r.posicao = 'PG'
JOIN recebido q ON q.codigo = r.codigo AND q.dtquitado IS NOT NULL
LEFT JOIN chpagb k ON k.codigo = b.banco
LEFT JOIN cliente c ON c.codigo = r.resp
WHERE b.posicao <> 'C' AND b.codrec > 0 AND q.dtstatus >= :'inicio' AND q.dtstatus < :'depois'
ORDER BY 2, 3;

-- "Que cheques deposito hoje?"
\ir hoje.sql
SELECT r.codfil AS loja, r.vencto, r.docto AS cheque, h.banco, h.agencia, h.conta, c.nome AS cliente,
       round(r.valorab, 2) AS valor, round(sum(r.valorab) OVER (PARTITION BY r.codfil), 2) AS total
FROM receber r
LEFT JOIN chrec h ON h.codreceber = r.codigo
LEFT JOIN cliente c ON c.codigo = r.resp
WHERE r.posicao = 'AB' AND especie_do_titulo(r) = 'CH' AND r.vencto <= :'hoje'::date
  AND h.devoluc IS DISTINCT FROM 'S'
ORDER BY 1, 2, 3;
\echo 'Dê baixa em cada um na Quitação a Receber, depois que o banco o pagar.'
\echo 'O que foi para um fornecedor, no mesmo dia que a conta dele.'

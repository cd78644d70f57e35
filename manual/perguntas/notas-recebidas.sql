-- "Onde está a nota de terça?" "A SEFAZ lista uma que não acho." "Quanto gastei na Ceasa?"
-- É o que entrou nesses dias, ou foi emitido neles. Sem datas são os últimos sete.
\ir hoje.sql
SELECT :'hoje'::date - 6 AS desde \gset
\ir periodo.sql
SELECT c.codfil AS loja, c.dtentrada::date AS chegou, c.emissao::date AS emissao, f.nome AS fornecedor,
       c.refcia AS nota, round(c.valortot, 2) AS valor,
       round(sum(c.valortot) OVER (PARTITION BY c.codfil, c.fornec), 2) AS total_dele,
       CASE c.pagto WHEN 'V' THEN 'A VISTA' WHEN 'B' THEN 'BONIFICADA' ELSE 'A PRAZO' END AS pagamento,
       CASE c.posicao WHEN 'F' THEN '' ELSE 'EM ABERTO' END AS situacao, min(i.codprod) AS produto, c.chavenfe AS chave
FROM compra c
LEFT JOIN icompra i ON i.codigo = c.codigo
LEFT JOIN cliente f ON f.codigo = c.fornec
WHERE c.posicao <> 'C'
  AND (c.dtentrada >= :'inicio' AND c.dtentrada < :'depois' OR c.emissao >= :'inicio' AND c.emissao < :'depois')
GROUP BY c.codigo, f.codigo
ORDER BY 1, 2, 4;
\echo 'Uma nota destes dias que a SEFAZ lista, e que não está aqui, nunca foi lançada.'

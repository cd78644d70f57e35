-- "Mande os produtos, com NCM e tributação." Para a planilha do contador: --csv -o produtos.csv
\ir hoje.sql
\pset csv_fieldsep ';'
SELECT e.codigo, e.nome, e.codncm AS ncm, e.codcest AS cest, e.icms_sai AS icms, e.piscof AS piscofins, p.descricao
FROM estoque e
LEFT JOIN piscof p ON p.codigo = e.piscof
WHERE e.situacao = 'A' AND e.un <> 'SE' AND e.tipo <> '09'
ORDER BY e.nome;
\echo 'Faltam os serviços, que não têm nota, e as alíquotas de ICMS.'

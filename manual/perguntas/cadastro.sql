-- "O que falta no cadastro?"
\ir hoje.sql
WITH loja AS MATERIALIZED (
    SELECT EXISTS (SELECT FROM estoque WHERE lote = '1') AS por_lote,
           EXISTS (SELECT FROM filiais WHERE enquadfisco <> 1 AND inativo <> '1') AS faz_sped)
SELECT r.falta, e.codigo, e.nome, e.codncm AS ncm, t.saida AS cst_pis
FROM estoque e
CROSS JOIN loja
LEFT JOIN piscof t ON t.codigo = e.piscof
CROSS JOIN LATERAL (VALUES
    ('NCM', e.un <> 'SE' AND e.tipo <> '09' AND coalesce(e.codncm, '') !~ '^\d{8}$'),
    ('custo', e.un <> 'SE' AND e.tipo <> '09' AND e.custo = 0 AND e.dtultve >= :'hoje'::date - 90),
    ('Múltiplo', e.un = 'M2' AND e.multiplo = 0),
    ('Controle por lote', loja.por_lote AND e.lote <> '1' AND e.codncm ~ '^300[234]'),
    ('natureza da receita', loja.faz_sped AND t.saida BETWEEN '04' AND '09' AND coalesce(e.natrecpiscof, 0) = 0)
) r (falta, sim)
WHERE e.situacao = 'A' AND r.sim
ORDER BY 1, 4, 3;
\echo 'Sem NCM a venda fica sem nota. Sem "Múltiplo" uma caixa de piso sai como um metro quadrado.'
\echo 'A natureza da receita, quem diz é o contador.'
\echo 'Remédio sem lote: conte 0 no Balanço, marque "Controle por lote" no cadastro dele, e conte de novo.'

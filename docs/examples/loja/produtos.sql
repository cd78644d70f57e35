-- produtos.csv.
-- "unidade": goods in KG are weighed at the till, or their scale's label is read there, so "codigo" is the one on that label,
--     and their subgroup has "qntint" '0'. A packet is a UN, whatever it weighs.
-- "ncm": without one a product cannot go into an NFC-e.
-- "icms": T taxed, F substituted, I exempt, N not taxed. "aliquota": its rate in percent; blank is the state's own.
-- "piscofins": a code of the table "piscof", which comes loaded. Ask the accountant for all four.
DELETE FROM produto WHERE produto IS NULL; -- the empty rows at a spreadsheet's end

UPDATE produto SET unidade = coalesce(nullif(upper(btrim(unidade)), ''), 'UN'), icms = upper(btrim(icms)),
                   ncm = regexp_replace(pg_temp.so_codigo(ncm), '^\d{7}$', '0\&'), -- it lost the zero in front
                   codigo_de_barras = nullif(nullif(upper(btrim(codigo_de_barras)), 'SEM GTIN'), '');

-- The code of a rate: the state's row, or else one of no state.
CREATE OR REPLACE FUNCTION pg_temp.aliquota(taxa text) RETURNS integer
LANGUAGE sql STABLE AS $$
    SELECT a.codigo
    FROM aliquota a, (SELECT c.uf FROM filiais f JOIN cidades c ON c.codigo = f.cidade ORDER BY f.codigo LIMIT 1) loja
    WHERE coalesce(a.estado, '') IN (loja.uf, '')
      AND CASE WHEN btrim(taxa) <> '' THEN a.valor = pg_temp.quantia(taxa) ELSE a.valor > 0 END
    ORDER BY a.estado IS DISTINCT FROM loja.uf, a.codigo
    LIMIT 1
$$;

-- A barcode as scanners tell it from others: zeros in front make no difference.
CREATE OR REPLACE FUNCTION pg_temp.lido(ean text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN ean ~ '^\d{12,14}$' THEN lpad(ean, 14, '0') ELSE ean END
$$;

SELECT pg_temp.recusa('produtos.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY pg_temp.lido(codigo_de_barras)) AS vezes FROM produto) p, LATERAL (VALUES
    (coalesce(icms, '') ~ '^[TFIN]$',                                'icms is not T, F, I or N'),
    (unidade <> 'KG' OR subgrupo NOT IN (SELECT s.codigo FROM subgrupo s WHERE s.qntint = '1'),
                                                                     'its subgroup is sold in whole quantities only'),
    (pg_temp.aliquota(aliquota) IS NOT NULL,                         'the table "aliquota" has no rate of ' || aliquota),
    (EXISTS (SELECT FROM piscof c WHERE c.codigo = piscofins),       'the table "piscof" has no such class'),
    (ncm ~ '^\d{8}$',                                                'ncm does not have 8 digits: ' || ncm),
    (pg_temp.quantia(custo) IS NOT NULL,                             'custo is not clear: ' || custo),
    (pg_temp.quantia(venda) IS NOT NULL,                             'venda is not clear: ' || venda),
    (codigo_de_barras !~ '^F|[,.|]',                                 'no barcode: ' || codigo_de_barras),
    (codigo_de_barras IS NULL OR vezes = 1 AND pg_temp.lido(codigo_de_barras) NOT IN (SELECT pg_temp.lido(ean) FROM estcod),
                                                                     'another product has its barcode: ' || codigo_de_barras)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO estoque (codigo, nome, un, balanca, subgrupo, custo, venda, lucro, codncm, icms_sai, aliquota, piscof)
SELECT codigo, nome, unidade, CASE unidade WHEN 'KG' THEN '1' ELSE '0' END, subgrupo, c, v,
       coalesce(round((v / nullif(c, 0) - 1) * 100, 4), 0), ncm, icms, pg_temp.aliquota(aliquota), piscofins
FROM produto, pg_temp.quantia(custo) c, pg_temp.quantia(venda) v;
INSERT INTO estcod (codigo, ean) SELECT codigo, codigo_de_barras FROM produto WHERE codigo_de_barras IS NOT NULL;
SELECT usp_AcertaSequencia('estoque');

-- produtos.csv.
-- "codigo": at the till "a4" is product 4 with a surcharge, and a few Enters sell it. A stationer leaves 3, 4 and 5 free.
-- "unidade": goods in KG are weighed at the till, or their scale's label is read there, so "codigo" is the one on that label,
--     and their subgroup has "qntint" '0'. A packet is a UN, whatever it weighs. A UN is sold whole, whatever its subgroup
--     says: a pizza sold by halves is a PZ, and a bottle sold by the dose a GF. Rolls sold by the piece are a UN too, but
--     if the counter's scale labels them, the till finds no such label until "Item de balança" is ticked in the registry.
--     A service, such as labour, is a SE. It keeps no stock, and F2 of the registry leaves it out: its price is changed in
--     Precificação Avulsa. It is on no note of this program: the city's NFS-e is its paper.
-- "ncm": without one a product cannot go into an NFC-e. A service needs none. All goods are national until "Origem" is
--     changed in the registry.
-- "cest": of goods under substitution.
-- "icms": T taxed, F substituted, I exempt, N not taxed. "aliquota": its rate in percent; blank is the state's own.
-- "piscofins": a code of the table "piscof", which comes loaded. Ask the accountant for all five.
UPDATE produto SET unidade = CASE WHEN unidade ~* '^(KG|KILO|QUILO)' THEN 'KG'
                                  WHEN unidade ~* '^SERV' THEN 'SE'
                                  WHEN unidade ~* '^UN' THEN 'UN'
                                  ELSE coalesce(upper(unidade), 'UN') END,
                   icms = upper(icms), aliquota = coalesce(aliquota, ''),
                   ncm = regexp_replace(pg_temp.so_codigo(ncm), '^\d{7}$', '0\&'), -- it lost the zero in front
                   cest = coalesce(regexp_replace(pg_temp.so_codigo(cest), '^\d{6}$', '0\&'), ''),
                   codigo_de_barras = CASE WHEN codigo_de_barras ~ '[1-9]' -- not SEM GTIN, nor zeros alone
                                           THEN upper(translate(codigo_de_barras, ' =''', '')) END;

-- The code of each rate: the state's row, or else one of no state.
CREATE TEMPORARY TABLE taxa ON COMMIT DROP AS
SELECT DISTINCT ON (texto) texto, a.codigo
FROM (SELECT DISTINCT aliquota FROM produto) usada (texto)
CROSS JOIN (SELECT c.uf FROM filiais f JOIN cidades c ON c.codigo = f.cidade ORDER BY f.codigo LIMIT 1) loja
JOIN aliquota a ON coalesce(a.estado, '') IN (loja.uf, '')
               AND CASE texto WHEN '' THEN a.valor > 0 ELSE a.valor = pg_temp.quantia(texto) END
ORDER BY texto, a.estado IS DISTINCT FROM loja.uf, a.codigo;

-- A barcode as scanners tell it from others: zeros in front make no difference.
CREATE OR REPLACE FUNCTION pg_temp.lido(ean text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN ean ~ '^\d{7,14}$' THEN lpad(ean, 14, '0') ELSE ean END
$$;

SELECT pg_temp.recusa('produtos.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas,
             count(*) OVER (PARTITION BY pg_temp.lido(codigo_de_barras)) AS vezes FROM produto) p, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                  'codigo is blank'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                         'nome is blank'),
    (codigo IS NULL OR linhas = 1,                                   'another line has the same codigo'),
    (codigo <= 999999,                                               'codigo has more than six digits'),
    (codigo NOT IN (SELECT e.codigo FROM estoque e),                 'a registered product has its codigo'),
    (length(unidade) <= 6,                                           'unidade has more than 6 letters: ' || unidade),
    (coalesce(subgrupo, 0) = 0 OR subgrupo IN (SELECT s.codigo FROM subgrupo s), 'there is no subgroup ' || subgrupo),
    (coalesce(icms, '') ~ '^[TFIN]$',                                'icms is not T, F, I or N'),
    (unidade <> 'KG' OR subgrupo NOT IN (SELECT s.codigo FROM subgrupo s WHERE s.qntint = '1'),
                                                                     'its subgroup is sold in whole quantities only'),
    (aliquota IN (SELECT texto FROM taxa),                           'the table "aliquota" has no rate of ' || aliquota),
    (EXISTS (SELECT FROM piscof c WHERE c.codigo = piscofins),       'the table "piscof" has no such class'),
    (ncm ~ '^\d{8}$',                                                'ncm does not have 8 digits: ' || ncm),
    (ncm <> '00000000' OR unidade = 'SE',                            'ncm 00000000 is for a service only'),
    (cest ~ '^(\d{7})?$',                                            'cest does not have 7 digits: ' || cest),
    (pg_temp.quantia(custo) IS NOT NULL,                             'custo is not clear: ' || custo),
    (pg_temp.quantia(venda) IS NOT NULL,                             'venda is not clear: ' || venda),
    (codigo_de_barras !~ '^F|[,.|]',                                 'no barcode: ' || codigo_de_barras
        || '. Type a maker''s code in the registry, as an auxiliary code; it needs EstCodAux=TRUE'),
    -- A Brazilian one.
    (codigo_de_barras !~ '^0*(789|790)\d{9}'
     OR codigo_de_barras = pg_temp.gtin(regexp_replace(left(codigo_de_barras, -1), '\D', '', 'g')),
                                                                     'codigo_de_barras is not valid: ' || codigo_de_barras),
    (codigo_de_barras IS NULL OR vezes = 1 AND pg_temp.lido(codigo_de_barras) NOT IN (SELECT pg_temp.lido(ean) FROM estcod),
                                                                     'another product has its barcode: ' || codigo_de_barras)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO estoque (codigo, nome, un, tipo, balanca, subgrupo, custo, venda, lucro, codncm, estgen, codcest, icms_sai,
                     aliquota, piscof)
SELECT p.codigo, nome, unidade, CASE unidade WHEN 'SE' THEN '09' ELSE '00' END,
       CASE unidade WHEN 'KG' THEN '1' ELSE '0' END, subgrupo, c, v,
       coalesce(round((v / nullif(c, 0) - 1) * 100, 4), 0), ncm, left(ncm, 2)::integer, cest, icms, t.codigo, piscofins
FROM produto p JOIN taxa t ON texto = aliquota, pg_temp.quantia(custo) c, pg_temp.quantia(venda) v;
INSERT INTO estcod (codigo, ean) SELECT codigo, codigo_de_barras FROM produto WHERE codigo_de_barras IS NOT NULL;
SELECT usp_AcertaSequencia('estoque');

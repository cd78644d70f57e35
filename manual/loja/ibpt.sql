-- The approximate taxes that receipts state, from the table that the IBPT publishes for the store's state: save it here as
-- IBPTax.csv. It replaces the former one. Run it like loja.sql, and publish.
\set QUIET on
CREATE TEMPORARY TABLE linha (texto text) ON COMMIT DROP;
-- Whole lines: the descriptions have lone quotation marks.
\copy linha FROM 'IBPTax.csv' (FORMAT csv, DELIMITER E'\x01', QUOTE E'\x02', ENCODING 'LATIN1')
DELETE FROM ibpt_ncm;
-- A code has further rows for its exceptions, and services have shorter or longer codes. The federal taxes of national and of
-- imported goods are followed by the state's and the city's, which both pay.
INSERT INTO ibpt_ncm (ncm, descricao, aliqnac, aliqimp)
SELECT lpad(c[1], 8, '0'), left(btrim(c[4]), 50), taxa[1] + taxa[3] + taxa[4], taxa[2] + taxa[3] + taxa[4]
FROM linha, string_to_array(texto, ';') c,
     LATERAL (SELECT string_to_array(replace(array_to_string(c[5:8], ';'), ',', '.'), ';')::numeric[]) t (taxa)
WHERE c[1] ~ '^\d{7,8}$' AND c[2] = '';

DO $$
BEGIN
    IF NOT EXISTS (SELECT FROM ibpt_ncm) THEN
        RAISE EXCEPTION 'IBPTax.csv is not the IBPT''s table: nothing was loaded.';
    END IF;
END
$$;

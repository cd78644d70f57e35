-- The approximate taxes that receipts state, from the table that the IBPT publishes for the store's state: save it here as
-- IBPTax.csv. It replaces the former one. Run it like loja.sql, and publish.
\set QUIET on
CREATE TEMPORARY TABLE linha (texto text) ON COMMIT DROP;
-- Whole lines: the descriptions have lone quotation marks.
\copy linha FROM 'IBPTax.csv' (FORMAT csv, DELIMITER E'\x01', QUOTE E'\x02', ENCODING 'LATIN1')
DELETE FROM ibpt_ncm;
-- A code has further rows for its exceptions, and services have shorter or longer codes.
INSERT INTO ibpt_ncm (ncm, descricao, aliqnac, aliqimp)
SELECT lpad(c[1], 8, '0'), left(btrim(c[4]), 50), replace(c[5], ',', '.')::numeric, replace(c[6], ',', '.')::numeric
FROM linha, string_to_array(texto, ';') c
WHERE c[1] ~ '^\d{7,8}$' AND c[2] = '';

DO $$
BEGIN
    IF NOT EXISTS (SELECT FROM ibpt_ncm) THEN
        RAISE EXCEPTION 'IBPTax.csv is not the IBPT''s table: nothing was loaded.';
    END IF;
END
$$;

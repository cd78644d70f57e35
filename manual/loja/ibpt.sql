-- Os impostos aproximados que os cupons dizem, da tabela que o IBPT publica para o estado da loja: salve-a aqui como IBPTax.csv. Ela
-- toma o lugar da anterior. Rode este arquivo como loja.sql, e publique.
\encoding UTF8
\set QUIET on
CREATE TEMPORARY TABLE linha (texto text) ON COMMIT DROP;
-- Linhas inteiras: as descrições têm aspas soltas.
\copy linha FROM 'IBPTax.csv' (FORMAT csv, DELIMITER E'\x01', QUOTE E'\x02', ENCODING 'LATIN1')
DELETE FROM ibpt_ncm;
-- Um código tem mais linhas para as suas exceções, e os serviços têm códigos mais curtos ou mais longos. Depois dos impostos federais,
-- da mercadoria nacional e da importada, vêm o do estado e o da cidade, que as duas pagam.
INSERT INTO ibpt_ncm (ncm, descricao, aliqnac, aliqimp)
SELECT lpad(c[1], 8, '0'), left(btrim(c[4]), 50), taxa[1] + taxa[3] + taxa[4], taxa[2] + taxa[3] + taxa[4]
FROM linha, string_to_array(texto, ';') c,
     LATERAL (SELECT string_to_array(replace(array_to_string(c[5:8], ';'), ',', '.'), ';')::numeric[]) t (taxa)
WHERE c[1] ~ '^\d{7,8}$' AND c[2] = '';

DO $$
BEGIN
    IF NOT EXISTS (SELECT FROM ibpt_ncm) THEN
        RAISE EXCEPTION 'IBPTax.csv não é a tabela do IBPT: nada foi carregado.';
    END IF;
END
$$;

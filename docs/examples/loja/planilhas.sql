-- What the spreadsheets are read into, each text as long as the registry's. \copy stops at a longer one, at a code that is
-- no number and at a date that does not exist, and tells the line and the column.
SET LOCAL client_min_messages = warning;
SET LOCAL datestyle = 'ISO, DMY'; -- 15/03/2027, and 15/03/27
CREATE TEMPORARY TABLE IF NOT EXISTS pessoa (
    codigo integer, tipo varchar(1), nome varchar(60), cpf_cnpj text, inscricao varchar(20), endereco varchar(60),
    numero integer, bairro varchar(60), cidade integer, cep text, telefone varchar(20), limite text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS cartao (
    codigo integer, nome varchar(40), administradora integer, tipo varchar(1), dias integer, taxa text,
    taxa_parcelado text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS divida (
    cliente integer, documento varchar(12), parcela integer, vencimento date, valor text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS produto (
    codigo integer, nome varchar(120), unidade varchar(6), subgrupo integer, custo text, venda text, ncm text,
    cest text, icms text, aliquota text, piscofins integer, codigo_de_barras varchar(80)) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS contagem (
    produto integer, loja integer, tamanho integer, cor integer, quantidade text) ON COMMIT DROP;

-- Ends the load with all the lines that have to be corrected, if there are any.
CREATE OR REPLACE FUNCTION pg_temp.recusa(arquivo text, linhas text[]) RETURNS void
LANGUAGE plpgsql AS $$
BEGIN
    IF cardinality(linhas) > 0 THEN
        RAISE EXCEPTION E'%: nothing was loaded. Correct\n%', arquivo, array_to_string(linhas, E'\n');
    END IF;
END
$$;

-- 1500, 1500,00, 1500.00 or 1.500,00, and 0 for a blank. Null for what may be two amounts, such as 1.500, or none.
CREATE OR REPLACE FUNCTION pg_temp.quantia(texto text) RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE
        WHEN coalesce(t, '') = '' THEN 0
        WHEN t ~ '^-?(\d*|\d{1,3}(\.\d{3})+),\d+$' THEN translate(t, ',.', '.')::numeric
        WHEN t ~ '^-?(\d+|\d*\.\d+)$' AND t !~ '^-?[1-9]\d{0,2}\.\d{3}$' THEN t::numeric
    END
    FROM btrim(texto) t
$$;

-- A code without its punctuation; null for a blank.
CREATE OR REPLACE FUNCTION pg_temp.so_codigo(texto text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT nullif(regexp_replace(texto, '[\s./-]', '', 'g'), '')
$$;

-- What mends a code that the spreadsheet made 7,8999E+12; null for any other.
CREATE OR REPLACE FUNCTION pg_temp.encurtado(codigo text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT '. In the spreadsheet, format the column as a number without decimals' WHERE codigo ~* 'E\+'
$$;

-- Whether a CPF or CNPJ ends in its check digits.
CREATE OR REPLACE FUNCTION pg_temp.confere(digitos text) RETURNS boolean
LANGUAGE sql IMMUTABLE AS $$
    SELECT digitos !~ '^(.)\1*$'
       AND right(digitos, 2) = string_agg((CASE WHEN resto < 2 THEN 0 ELSE 11 - resto END)::text, '' ORDER BY antes)
    FROM (SELECT antes, sum(substr(digitos, antes - i, 1)::integer * (2 + i % maior)) % 11 AS resto
          FROM (SELECT CASE length(digitos) WHEN 11 THEN 10 ELSE 8 END) peso (maior),
               generate_series(length(digitos) - 2, length(digitos) - 1) antes, generate_series(0, antes - 1) i
          GROUP BY antes) digito
$$;

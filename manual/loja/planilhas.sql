-- What ler.sql reads the spreadsheets into. "duvida" says which cells of a line are not clear.
SET LOCAL client_min_messages = warning;
SET LOCAL datestyle = 'ISO, DMY'; -- 15/03/2027, and 15/03/27
CREATE TEMPORARY TABLE IF NOT EXISTS planilha (
    linha integer GENERATED ALWAYS AS IDENTITY, arquivo text, texto text, celulas text[]) ON COMMIT DROP;
-- Which column of its table each one of a file is. A missing one has no "lugar", an unknown one no "coluna", and in a file
-- without titles none has a "texto".
CREATE TEMPORARY TABLE IF NOT EXISTS titulo (
    arquivo text, lugar integer, texto text, coluna text, ordem integer) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS pessoa (
    codigo integer, tipo text, nome varchar(60), cpf_cnpj text, inscricao varchar(20), endereco varchar(60),
    numero varchar(60), bairro varchar(60), cidade integer, cep text, telefone varchar(20), limite text,
    duvida text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS cartao (
    codigo integer, nome varchar(40), administradora integer, tipo text, dias integer, taxa text,
    taxa_parcelado text, duvida text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS divida (
    cliente integer, documento varchar(12), parcela integer, vencimento date, valor text, duvida text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS produto (
    codigo integer, nome varchar(120), unidade text, subgrupo integer, custo text, venda text, ncm text,
    cest text, icms text, aliquota text, piscofins integer, codigo_de_barras varchar(80), duvida text) ON COMMIT DROP;
CREATE TEMPORARY TABLE IF NOT EXISTS contagem (
    produto integer, loja integer, tamanho integer, cor integer, quantidade text, duvida text) ON COMMIT DROP;

-- Why a file's titles can't be relied on; null if they can. What is missing may be what has an unknown title. These
-- columns may not be missing at all.
CREATE OR REPLACE FUNCTION pg_temp.duvida_dos_titulos(nome text, exigidas text[]) RETURNS text
LANGUAGE sql STABLE AS $$
    SELECT format('It has %s column(s)', count(lugar)) || CASE
        WHEN count(texto) = 0 THEN format(' of %s, and no titles. Name them in its first line: %s', count(coluna),
                                          string_agg(coluna, ', ' ORDER BY ordem))
        ELSE concat('. Missing: ' || string_agg(coluna, ', ' ORDER BY ordem) FILTER (WHERE falta),
                    '. Not known: ' || string_agg(texto, ', ' ORDER BY lugar) FILTER (WHERE coluna IS NULL),
                    '. Twice: ' || string_agg(DISTINCT coluna, ', ') FILTER (WHERE vezes > 1))
    END
    FROM (SELECT *, lugar IS NULL AND (exigidas IS NULL OR coluna = ANY (exigidas)) AS falta,
                 count(coluna) OVER (PARTITION BY coluna) AS vezes
          FROM titulo WHERE arquivo = nome) t
    HAVING bool_or(vezes > 1) OR bool_or(lugar IS NULL) AND count(texto) = 0
        OR bool_or(falta) AND (exigidas IS NOT NULL OR bool_or(coluna IS NULL))
$$;

-- Ends the load with all the lines that have to be corrected, if there are any.
CREATE OR REPLACE FUNCTION pg_temp.recusa(nome text, linhas text[], exigidas text[] DEFAULT NULL) RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    duvida text := pg_temp.duvida_dos_titulos(nome, exigidas);
BEGIN
    IF EXISTS (SELECT FROM planilha) AND nome NOT IN (SELECT arquivo FROM planilha) THEN
        RAISE EXCEPTION '%: nothing was loaded. There is no such file in this folder, or it is empty.', nome;
    ELSIF duvida <> '' THEN
        RAISE EXCEPTION '%: nothing was loaded. %', nome, duvida;
    ELSIF cardinality(linhas) > 0 THEN
        RAISE EXCEPTION E'%: nothing was loaded. Correct\n%', nome, array_to_string(linhas, E'\n');
    END IF;
END
$$;

-- 1500, 1500,00, 1500.00, 1.500,00 or R$ 1.500,00, and 0 for a blank or a dash. Null for what may be two amounts, such as
-- 1.500, or none. Nothing in these spreadsheets is below 0.
-- It runs for nearly each cell: in SQL its variable would be a query of its own each time.
CREATE OR REPLACE FUNCTION pg_temp.quantia(texto text) RETURNS numeric
LANGUAGE plpgsql IMMUTABLE AS $$
DECLARE
    t text := regexp_replace(texto, '^\s*(R\$)?\s*|\s*%?\s*$', '', 'g');
BEGIN
    RETURN CASE
        WHEN coalesce(t, '') IN ('', '-') THEN 0
        WHEN t ~ '^(\d*|\d{1,3}(\.\d{3})+),\d+$' THEN translate(t, ',.', '.')::numeric
        WHEN t ~ '^(\d+|\d*\.\d+)$' AND t !~ '^[1-9]\d{0,2}\.\d{3}$' THEN t::numeric
    END;
END
$$;

-- A code without its punctuation; null for a blank.
CREATE OR REPLACE FUNCTION pg_temp.so_codigo(texto text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT nullif(regexp_replace(texto, '[\s./-]', '', 'g'), '')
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

-- What mends a cell that a program spoilt, such as a number that became 7,8999E+12; null for any other text.
CREATE OR REPLACE FUNCTION pg_temp.conserto(texto text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE
        WHEN texto ~ '^\d([.,]\d+)?E\+\d+$' THEN '. In the spreadsheet, format the column as a number without decimals'
        WHEN texto ~ '[\u0080-\u009f]' THEN '. Its accents are lost: save the file in UTF-8'
    END
$$;

-- A line as it was written: in UTF-8, or else as Windows writes it. A DOS program has letters where Windows has its rarest
-- signs: these stay control characters, and are refused.
CREATE OR REPLACE FUNCTION pg_temp.com_acentos(bytes bytea) RETURNS text
LANGUAGE plpgsql IMMUTABLE AS $$
BEGIN
    RETURN convert_from(bytes, 'UTF8');
EXCEPTION WHEN character_not_in_repertoire THEN
    RETURN translate(convert_from(bytes, 'LATIN1'), E'\u0085\u0091\u0092\u0093\u0094\u0095\u0096\u0097\u0099',
                     E'\u2026\u2018\u2019\u201c\u201d\u2022\u2013\u2014\u2122');
END
$$;

-- The digits followed by their GTIN check digit.
CREATE OR REPLACE FUNCTION pg_temp.gtin(digitos text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT digitos || (10 - sum(substr(reverse(digitos), i, 1)::integer * (1 + i % 2 * 2)) % 10) % 10
    FROM generate_series(1, length(digitos)) i
$$;

-- The cells of a line. A quotation mark inside one is an inch. Programs write ="123" or '123 for a number that is a text, and
-- what comes from a web page has blanks of its own.
CREATE OR REPLACE FUNCTION pg_temp.celulas(texto text, fim text) RETURNS text[]
LANGUAGE sql IMMUTABLE AS $$
    SELECT array_agg(regexp_replace(btrim(regexp_replace(lida, '[\s\u00a0\u200b\ufeff]+', ' ', 'g')),
                                    '^(''|="(.*)"$)', '\2') ORDER BY ordem)
    FROM regexp_matches(texto || fim, format('("(?:[^"]|"")*"|[^%s]*)%1$s', fim), 'g') WITH ORDINALITY celula (c, ordem),
         LATERAL (SELECT CASE WHEN c[1] ~ '^"([^"]|"")*"$' THEN replace(substr(c[1], 2, length(c[1]) - 2), '""', '"')
                              ELSE c[1] END) texto_dela (lida)
$$;

-- 15/03/2027, 15/03/27 or 2027-03-15; null for what is no day.
CREATE OR REPLACE FUNCTION pg_temp.dia(texto text) RETURNS date
LANGUAGE plpgsql IMMUTABLE AS $$
BEGIN
    RETURN CASE WHEN texto ~ '^(\d\d?([/.-])\d\d?\2(20)?\d\d|20\d\d-\d\d-\d\d)( |$)' THEN texto::date END;
EXCEPTION WHEN data_exception THEN
    RETURN NULL;
END
$$;

-- A cell as a column of that type takes it; null if it doesn't. It runs for each cell, like "quantia".
CREATE OR REPLACE FUNCTION pg_temp.na_coluna(celula text, tipo regtype, maior integer) RETURNS text
LANGUAGE plpgsql IMMUTABLE AS $$
DECLARE
    v numeric := CASE WHEN tipo = 'integer'::regtype THEN pg_temp.quantia(celula) END;
BEGIN
    RETURN CASE
        WHEN length(celula) > maior OR pg_temp.conserto(celula) IS NOT NULL THEN NULL
        WHEN celula ~ '^"[^"]*$' THEN NULL -- a line break has cut it
        WHEN tipo = 'date'::regtype THEN pg_temp.dia(celula)::text
        WHEN tipo = 'integer'::regtype THEN CASE WHEN v = trunc(v) AND v < 1e9 THEN trunc(v)::text END
        ELSE celula
    END;
END
$$;

-- A line as a row of that table, where "colunas" has the number of each cell's column, and 0 for one to pass over.
CREATE OR REPLACE FUNCTION pg_temp.registro(celulas text[], colunas integer[], tabela regclass) RETURNS jsonb
LANGUAGE sql STABLE AS $$
    SELECT jsonb_object_agg(coalesce(attname, 'duvida'), valor)
           || jsonb_build_object('duvida', string_agg(CASE
                  WHEN attname IS NULL THEN 'there is no column for ' || celula
                  WHEN length(celula) > maior THEN format('%s has more than %s letters: %s', attname, maior, celula)
                  WHEN valor IS NULL THEN concat(attname, ' is not clear: ', celula, pg_temp.conserto(celula))
              END, '; ' ORDER BY ordem))
    FROM unnest(celulas) WITH ORDINALITY c (celula, ordem)
    LEFT JOIN pg_attribute ON attrelid = tabela AND attnum = colunas[ordem],
    LATERAL (SELECT nullif(atttypmod, -1) - 4) tamanho (maior),
    LATERAL pg_temp.na_coluna(celula, atttypid, maior) valor
    WHERE celula <> '' AND colunas[ordem] IS DISTINCT FROM 0
$$;

-- Reads a spreadsheet into its table. Its first line shows what separates the cells, and has the titles unless it begins with
-- a number. A cell is what its title says, whatever its place. Without titles there are all columns, as they stand here.
CREATE OR REPLACE FUNCTION pg_temp.le(nome text, tabela regclass) RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    primeira planilha;
    com_titulos boolean;
    largura integer;
    colunas integer[];
BEGIN
    DELETE FROM titulo WHERE arquivo = nome;
    SELECT * INTO primeira FROM planilha WHERE arquivo = nome AND texto ~ '[0-9A-Za-z]' ORDER BY linha LIMIT 1;
    IF NOT FOUND THEN
        RETURN;
    END IF;
    UPDATE planilha SET celulas = pg_temp.celulas(ltrim(pg_temp.com_acentos(convert_to(texto, 'LATIN1')), E'\ufeff'),
                                                  coalesce(substring(primeira.texto FROM '[;,\t]'), ';'))
    WHERE arquivo = nome;
    SELECT celulas INTO primeira.celulas FROM planilha WHERE linha = primeira.linha;
    SELECT max(cardinality(celulas)) INTO largura FROM planilha WHERE arquivo = nome;
    com_titulos := primeira.celulas[1] !~ '^\d';

    INSERT INTO titulo
    SELECT nome, lugar, texto, coluna, ordem
    FROM (SELECT lugar, texto, coalesce(regexp_replace(sem_acento(texto), '[\W_]', '', 'g'), lugar::text) AS chave
          FROM unnest(CASE WHEN com_titulos THEN primeira.celulas ELSE array_fill(NULL::text, ARRAY[largura]) END)
               WITH ORDINALITY t (texto, lugar)
          WHERE texto IS DISTINCT FROM '') t
    FULL JOIN (SELECT attname AS coluna, attnum AS ordem,
                      CASE WHEN com_titulos THEN upper(replace(attname, '_', '')) ELSE attnum::text END AS chave
               FROM pg_attribute WHERE attrelid = tabela AND attnum > 0 AND attname <> 'duvida') c USING (chave)
    WHERE com_titulos OR coluna <> '';
    -- With all columns in their places and no other, one may have the shop's own title.
    WITH propria AS (
        DELETE FROM titulo falta USING titulo desconhecida
        WHERE (falta.arquivo, desconhecida.arquivo) = (nome, nome) AND falta.lugar IS NULL
          AND desconhecida.coluna IS NULL AND desconhecida.lugar = falta.ordem
          AND (SELECT count(lugar) = count(DISTINCT coluna) AND bool_and(lugar = ordem) IS NOT FALSE
               FROM titulo WHERE arquivo = nome)
        RETURNING falta.coluna, falta.ordem)
    UPDATE titulo SET coluna = propria.coluna, ordem = propria.ordem FROM propria
    WHERE arquivo = nome AND lugar = propria.ordem;

    SELECT array_agg(CASE WHEN lugar > 0 THEN coalesce(ordem, 0) END ORDER BY i) INTO colunas
    FROM generate_series(1, largura) i LEFT JOIN titulo ON arquivo = nome AND lugar = i;
    EXECUTE format(
        'INSERT INTO %1$s
         SELECT r.*
         FROM planilha, pg_temp.registro(celulas, $4, $2) registro, jsonb_populate_record(NULL::%1$s, registro) r
         WHERE arquivo = $1 AND registro IS NOT NULL AND linha >= $3
         ORDER BY linha', tabela) USING nome, tabela, primeira.linha + com_titulos::integer, colunas;
END
$$;

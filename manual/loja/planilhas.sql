-- Onde ler.sql põe as planilhas. "duvida" diz que células de uma linha deixam dúvida.
SET LOCAL client_min_messages = warning;
SET LOCAL datestyle = 'ISO, DMY'; -- 15/03/2027, e 15/03/27
CREATE TEMPORARY TABLE IF NOT EXISTS planilha (
    linha integer GENERATED ALWAYS AS IDENTITY, arquivo text, texto text, celulas text[]) ON COMMIT DROP;
-- Que coluna da sua tabela é cada uma de um arquivo. A que falta não tem "lugar", a desconhecida não tem "coluna", e num
-- arquivo sem títulos nenhuma tem "texto".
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

-- Por que não se pode confiar nos títulos de um arquivo; nulo se sim. A coluna que falta pode ser a de título desconhecido. As
-- exigidas não podem faltar de jeito nenhum.
CREATE OR REPLACE FUNCTION pg_temp.duvida_dos_titulos(nome text, exigidas text[]) RETURNS text
LANGUAGE sql STABLE AS $$
    SELECT format('Tem %s coluna(s)', count(lugar)) || CASE
        WHEN count(texto) = 0 THEN format(' de %s, e nenhum título. Dê os títulos na primeira linha: %s', count(coluna),
                                          string_agg(coluna, ', ' ORDER BY ordem))
        ELSE concat('. Faltam: ' || string_agg(coluna, ', ' ORDER BY ordem) FILTER (WHERE falta),
                    '. Desconhecidas: ' || string_agg(texto, ', ' ORDER BY lugar) FILTER (WHERE coluna IS NULL),
                    '. Repetidas: ' || string_agg(DISTINCT coluna, ', ') FILTER (WHERE vezes > 1))
    END
    FROM (SELECT *, lugar IS NULL AND (exigidas IS NULL OR coluna = ANY (exigidas)) AS falta,
                 count(coluna) OVER (PARTITION BY coluna) AS vezes
          FROM titulo WHERE arquivo = nome) t
    HAVING bool_or(vezes > 1) OR bool_or(lugar IS NULL) AND count(texto) = 0
        OR bool_or(falta) AND (exigidas IS NOT NULL OR bool_or(coluna IS NULL))
$$;

-- Termina a carga com todas as linhas a corrigir, se houver alguma.
CREATE OR REPLACE FUNCTION pg_temp.recusa(nome text, linhas text[], exigidas text[] DEFAULT NULL) RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    duvida text := pg_temp.duvida_dos_titulos(nome, exigidas);
BEGIN
    IF EXISTS (SELECT FROM planilha) AND nome NOT IN (SELECT arquivo FROM planilha) THEN
        RAISE EXCEPTION '%: nada foi carregado. O arquivo não está nesta pasta, ou está vazio.', nome;
    ELSIF duvida <> '' THEN
        RAISE EXCEPTION '%: nada foi carregado. %', nome, duvida;
    ELSIF cardinality(linhas) > 0 THEN
        RAISE EXCEPTION E'%: nada foi carregado. Corrija\n%', nome, array_to_string(linhas, E'\n');
    END IF;
END
$$;

-- 1500, 1500,00, 1500.00, 1.500,00 ou R$ 1.500,00, e 0 para o que está em branco ou tem um traço. Nulo para o que pode ser
-- dois valores, como 1.500, ou nenhum. Nada nestas planilhas fica abaixo de 0.
-- Roda em quase toda célula: em SQL, a sua variável seria cada vez uma consulta.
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

-- Um código sem a pontuação; nulo se está em branco.
CREATE OR REPLACE FUNCTION pg_temp.so_codigo(texto text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT nullif(regexp_replace(texto, '[\s./-]', '', 'g'), '')
$$;

-- Se um CPF ou CNPJ termina nos seus dígitos verificadores.
CREATE OR REPLACE FUNCTION pg_temp.confere(digitos text) RETURNS boolean
LANGUAGE sql IMMUTABLE AS $$
    SELECT digitos !~ '^(.)\1*$'
       AND right(digitos, 2) = string_agg((CASE WHEN resto < 2 THEN 0 ELSE 11 - resto END)::text, '' ORDER BY antes)
    FROM (SELECT antes, sum(substr(digitos, antes - i, 1)::integer * (2 + i % maior)) % 11 AS resto
          FROM (SELECT CASE length(digitos) WHEN 11 THEN 10 ELSE 8 END) peso (maior),
               generate_series(length(digitos) - 2, length(digitos) - 1) antes, generate_series(0, antes - 1) i
          GROUP BY antes) digito
$$;

-- O que conserta uma célula que um programa estragou, como um número que virou 7,8999E+12; nulo para qualquer outro texto.
CREATE OR REPLACE FUNCTION pg_temp.conserto(texto text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE
        WHEN texto ~ '^\d([.,]\d+)?E\+\d+$' THEN '. Na planilha, formate a coluna como número sem casas decimais'
        WHEN texto ~ '[\u0080-\u009f]' THEN '. Os acentos se perderam: salve o arquivo em UTF-8'
    END
$$;

-- Uma linha como foi escrita: em UTF-8 ou, senão, como o Windows grava. Um programa de DOS tem letras onde o Windows tem os seus
-- sinais mais raros: estes ficam como caracteres de controle, e são recusados.
CREATE OR REPLACE FUNCTION pg_temp.com_acentos(bytes bytea) RETURNS text
LANGUAGE plpgsql IMMUTABLE AS $$
BEGIN
    RETURN convert_from(bytes, 'UTF8');
EXCEPTION WHEN character_not_in_repertoire THEN
    RETURN translate(convert_from(bytes, 'LATIN1'), E'\u0085\u0091\u0092\u0093\u0094\u0095\u0096\u0097\u0099',
                     E'\u2026\u2018\u2019\u201c\u201d\u2022\u2013\u2014\u2122');
END
$$;

-- Os dígitos, seguidos do verificador de um código de barras.
CREATE OR REPLACE FUNCTION pg_temp.gtin(digitos text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT digitos || (10 - sum(substr(reverse(digitos), i, 1)::integer * (1 + i % 2 * 2)) % 10) % 10
    FROM generate_series(1, length(digitos)) i
$$;

-- As células de uma linha. Aspas dentro de uma são polegadas. Programas escrevem ="123" ou '123 para um número que é texto, e o
-- que vem de uma página da internet tem espaços próprios.
CREATE OR REPLACE FUNCTION pg_temp.celulas(texto text, fim text) RETURNS text[]
LANGUAGE sql IMMUTABLE AS $$
    SELECT array_agg(regexp_replace(btrim(regexp_replace(lida, '[\s\u00a0\u200b\ufeff]+', ' ', 'g')),
                                    '^(''|="(.*)"$)', '\2') ORDER BY ordem)
    FROM regexp_matches(texto || fim, format('("(?:[^"]|"")*"|[^%s]*)%1$s', fim), 'g') WITH ORDINALITY celula (c, ordem),
         LATERAL (SELECT CASE WHEN c[1] ~ '^"([^"]|"")*"$' THEN replace(substr(c[1], 2, length(c[1]) - 2), '""', '"')
                              ELSE c[1] END) texto_dela (lida)
$$;

-- 15/03/2027, 15/03/27 ou 2027-03-15; nulo para o que não é um dia.
CREATE OR REPLACE FUNCTION pg_temp.dia(texto text) RETURNS date
LANGUAGE plpgsql IMMUTABLE AS $$
BEGIN
    RETURN CASE WHEN texto ~ '^(\d\d?([/.-])\d\d?\2(20)?\d\d|20\d\d-\d\d-\d\d)( |$)' THEN texto::date END;
EXCEPTION WHEN data_exception THEN
    RETURN NULL;
END
$$;

-- Uma célula como a aceita uma coluna desse tipo; nulo se não aceita. Roda em cada célula, como "quantia".
CREATE OR REPLACE FUNCTION pg_temp.na_coluna(celula text, tipo regtype, maior integer) RETURNS text
LANGUAGE plpgsql IMMUTABLE AS $$
DECLARE
    v numeric := CASE WHEN tipo = 'integer'::regtype THEN pg_temp.quantia(celula) END;
BEGIN
    RETURN CASE
        WHEN length(celula) > maior OR pg_temp.conserto(celula) IS NOT NULL THEN NULL
        WHEN celula ~ '^"[^"]*$' THEN NULL -- uma quebra de linha a cortou
        WHEN tipo = 'date'::regtype THEN pg_temp.dia(celula)::text
        WHEN tipo = 'integer'::regtype THEN CASE WHEN v = trunc(v) AND v < 1e9 THEN trunc(v)::text END
        ELSE celula
    END;
END
$$;

-- Uma linha como registro dessa tabela. "colunas" tem o número da coluna de cada célula, e 0 para a que se ignora.
CREATE OR REPLACE FUNCTION pg_temp.registro(celulas text[], colunas integer[], tabela regclass) RETURNS jsonb
LANGUAGE sql STABLE AS $$
    SELECT jsonb_object_agg(coalesce(attname, 'duvida'), valor)
           || jsonb_build_object('duvida', string_agg(CASE
                  WHEN attname IS NULL THEN 'não há coluna para ' || celula
                  WHEN length(celula) > maior THEN format('%s passa de %s letras: %s', attname, maior, celula)
                  WHEN valor IS NULL THEN concat(attname, ' deixa dúvida: ', celula, pg_temp.conserto(celula))
              END, '; ' ORDER BY ordem))
    FROM unnest(celulas) WITH ORDINALITY c (celula, ordem)
    LEFT JOIN pg_attribute ON attrelid = tabela AND attnum = colunas[ordem],
    LATERAL (SELECT nullif(atttypmod, -1) - 4) tamanho (maior),
    LATERAL pg_temp.na_coluna(celula, atttypid, maior) valor
    WHERE celula <> '' AND colunas[ordem] IS DISTINCT FROM 0
$$;

-- Lê uma planilha para a sua tabela. A primeira linha mostra o que separa as células, e tem os títulos, a não ser que comece com
-- um número. Uma célula é o que o título diz, seja qual for o lugar. Sem títulos, há todas as colunas, na ordem daqui.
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
    -- Com todas as colunas no lugar e nenhuma outra, uma pode ter o título da própria loja.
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

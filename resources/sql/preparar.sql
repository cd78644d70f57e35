-- Opens the upgrade: the files of tabelas/ are run into a scratch schema, which conciliar.sql then copies from.
CREATE EXTENSION IF NOT EXISTS pg_trgm SCHEMA public;
DO $$
BEGIN
    CREATE EXTENSION IF NOT EXISTS unaccent SCHEMA public;
EXCEPTION WHEN insufficient_privilege OR feature_not_supported OR undefined_file THEN
    RAISE EXCEPTION 'Falta nesta Base de Dados a extensão "unaccent", que a busca sem acentos usa.'
        ' Quem administra o PostgreSQL a cria com: CREATE EXTENSION unaccent SCHEMA public';
END
$$;

-- A text as searches compare it: in capitals, without accents. Columns and indexes hold its results: never change it.
CREATE OR REPLACE FUNCTION public.sem_acento(texto text) RETURNS text
LANGUAGE sql IMMUTABLE STRICT PARALLEL SAFE
RETURN upper(public.unaccent('public.unaccent', texto));

CREATE SCHEMA pdv_modelo;
SET LOCAL search_path = pdv_modelo, public;

-- Lets routines call each other whatever the order of their files.
SET LOCAL check_function_bodies = off;

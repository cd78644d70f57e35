-- Opens the upgrade: the files of tabelas/ are run into a scratch schema, which conciliar.sql then copies from.
CREATE EXTENSION IF NOT EXISTS pg_trgm SCHEMA public;
CREATE SCHEMA pdv_modelo;
SET LOCAL search_path = pdv_modelo, public;

-- Lets routines call each other whatever the order of their files.
SET LOCAL check_function_bodies = off;

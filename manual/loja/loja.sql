-- Loads the shop that the other files of this folder describe: edit them first. Run it here, once, in a new database:
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f loja.sql pdv
-- Save the spreadsheets as CSV, with ";", "," or tabs between the columns, in UTF-8 or as Windows writes them. They may have
-- 49,90 or 49.90.
-- If an accent of a .sql file is refused, its editor wrote it as Windows does: put WIN1252 in place of UTF8 here.
\encoding UTF8
\set QUIET on
\o /dev/null
\ir cadastros.sql
\ir grupos.sql
\ir ler.sql
\ir pessoas.sql
\ir produtos.sql
\ir estoque.sql

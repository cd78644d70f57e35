-- Loads the shop that the other files of this folder describe: edit them first. Run it here, once, in a new database:
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f loja.sql pdv
-- Spreadsheets may write 49,90 or 49.90. Save them with ";" between the columns, and in UTF-8.
\encoding UTF8
\set QUIET on
\o /dev/null
\ir cadastros.sql
\ir pessoas.sql
\ir produtos.sql
\o
\ir estoque.sql

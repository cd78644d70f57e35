-- Loads the shop that the other files of this folder describe: edit them first. Run it here, once, in a new database:
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f loja.sql pdv
-- Spreadsheets may write 49,90 or 49.90. Save them with ";" between the columns, and in UTF-8; for plain CSVs of Windows,
-- whose first accent is refused, put WIN1252 in place of UTF8 here. All the files of this folder must then be so.
\encoding UTF8
\set QUIET on
\o /dev/null
\ir cadastros.sql
\ir grupos.sql
\ir planilhas.sql
\copy pessoa FROM 'pessoas.csv' (FORMAT csv, HEADER, DELIMITER ';')
\copy cartao FROM 'cartoes.csv' (FORMAT csv, HEADER, DELIMITER ';')
\copy divida FROM 'dividas.csv' (FORMAT csv, HEADER, DELIMITER ';')
\ir pessoas.sql
\copy produto FROM 'produtos.csv' (FORMAT csv, HEADER, DELIMITER ';')
\ir produtos.sql
\ir estoque.sql

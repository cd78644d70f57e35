-- Carrega a loja que os outros arquivos desta pasta descrevem: edite-os antes. Rode-o aqui, uma só vez, num banco novo:
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f loja.sql pdv
-- Salve as planilhas como CSV, com ";", "," ou tabulação entre as colunas, em UTF-8 ou como o Windows as grava. Tanto faz
-- 49,90 ou 49.90.
-- Se um acento de um arquivo .sql for recusado, o seu editor o gravou como o Windows: ponha WIN1252 no lugar de UTF8 aqui.
\encoding UTF8
\set QUIET on
\o /dev/null
\ir cadastros.sql
\ir grupos.sql
\ir ler.sql
\ir pessoas.sql
\ir produtos.sql
\ir estoque.sql

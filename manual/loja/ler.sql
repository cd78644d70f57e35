-- Lê as planilhas desta pasta, qualquer que seja o programa que as gravou.
\encoding UTF8
\set QUIET on
\o /dev/null
\ir planilhas.sql
TRUNCATE planilha, pessoa, cartao, divida, produto, contagem;
\copy planilha (arquivo, texto) FROM PROGRAM 'LC_ALL=C awk -v RS="[\r\n\32]+" -v OFS="\1" "{ print FILENAME, \$0 }" *.csv' (FORMAT csv, DELIMITER E'\x01', QUOTE E'\x02', ENCODING 'LATIN1')
SELECT pg_temp.le('pessoas.csv', 'pessoa'), pg_temp.le('cartoes.csv', 'cartao'), pg_temp.le('dividas.csv', 'divida'),
       pg_temp.le('produtos.csv', 'produto'), pg_temp.le('estoque.csv', 'contagem');

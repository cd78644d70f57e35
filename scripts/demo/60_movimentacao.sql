-- Internal movements: three more types, and a carcass with its cuts. No balance changes.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, substitem, transf) VALUES
    (7, 'TRANSFERENCIA LOJA E DEPOSITO', 'S', 'C', 'F', '1', '0', '1'),
    (8, 'ENTRADA AVULSA',                'E', 'C', 'F', '0', '0', '0'),
    (9, 'SAIDA PENDENTE',                'S', 'V', 'P', '1', '1', '0');
INSERT INTO movintu (codigo, coduser) SELECT codigo, 1 FROM movint WHERE codigo BETWEEN 7 AND 9;

\ir ../../manual/loja/planilhas.sql
INSERT INTO produto (codigo, nome, unidade, subgrupo, custo, venda, ncm, icms, aliquota, piscofins)
SELECT ultimo + n, nome, 'KG', 3, custo, venda, ncm, 'T', 7, 6
FROM (SELECT max(codigo) FROM estoque) e (ultimo), (VALUES
    (1, 'CARCACA BOVINA KG',    20.00, 32.00, '02011000'),
    (2, 'CARNE DE SEGUNDA KG',  12.00, 24.90, '02013000'),
    (3, 'CARNE DE PRIMEIRA KG', 20.00, 44.90, '02013000')) carne (n, nome, custo, venda, ncm);
\ir ../../manual/loja/produtos.sql
INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, percent_perda, flagatucusto)
SELECT ultimo - 2, ultimo - 1, 30, 5, '0' FROM (SELECT max(codigo) FROM estoque) e (ultimo)
UNION ALL SELECT ultimo - 2, ultimo, 70, 5, '1' FROM (SELECT max(codigo) FROM estoque) e (ultimo);

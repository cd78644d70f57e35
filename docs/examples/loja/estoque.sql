-- estoque.csv: what was counted in each store. Size and colour are 0 for a product without them.
CREATE TEMPORARY TABLE contagem (produto integer, loja integer, tamanho integer, cor integer, quantidade text);
\copy contagem FROM 'estoque.csv' (FORMAT csv, HEADER, DELIMITER ';')
SELECT count(usp_AtuEstoque(c.produto, localtimestamp, 'BL', 'INICIAL', replace(c.quantidade, ',', '.')::numeric, e.custo, 0, 'L',
                            1, c.loja, '', 0, 0, c.tamanho, c.cor, false)) AS contados
FROM contagem c JOIN estoque e ON e.codigo = c.produto;
DROP TABLE contagem;

-- produtos.csv. Without an NCM a product cannot go into an NFC-e. "icms" is T taxed, F substituted, I exempt or N not taxed;
-- "aliquota" and "piscofins" are codes of the tables "aliquota" and "piscof", which come loaded: ask the accountant.
CREATE TEMPORARY TABLE produto (codigo integer, nome text, unidade text, subgrupo integer, custo text, venda text, ncm text,
                                icms text, aliquota integer, piscofins integer, codigo_de_barras text);
\copy produto FROM 'produtos.csv' (FORMAT csv, HEADER, DELIMITER ';')
INSERT INTO estoque (codigo, nome, un, subgrupo, custo, venda, lucro, codncm, icms_sai, aliquota, piscof)
SELECT codigo, nome, unidade, subgrupo, c, v, coalesce(round((v / nullif(c, 0) - 1) * 100, 4), 0), ncm, icms, aliquota, piscofins
FROM produto,
     LATERAL (SELECT replace(custo, ',', '.')::numeric, replace(venda, ',', '.')::numeric) preco (c, v);
INSERT INTO estcod (codigo, ean) SELECT codigo, codigo_de_barras FROM produto WHERE codigo_de_barras <> '';
SELECT usp_AcertaSequencia('estoque');

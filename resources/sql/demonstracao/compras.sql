-- An open order, and an invoice of other products that was archived to be finished later.
INSERT INTO pedido (codigo, emissao, entrega, fornec, total, coduser, codfil)
VALUES (500, current_date - 5, current_date + 2, 7, 1050, 1, 1);
INSERT INTO ipedido (codigo, codprod, quant, fator, custo) VALUES (500, 1, 10, 12, 60), (500, 2, 30, 1, 15);

INSERT INTO compra (codigo, refcia, serie, fornec, crt, emissao, dtentrada, pagto, estoque, ratfretec, valor, valortot,
                    baseicms, valoricms, useratu, codfil)
VALUES (500, '01-000004711', '1', 7, '3', current_date - 2, current_date - 1, 'P', 'L', 'V', 480, 480, 480, 57.60, 1, 1);
INSERT INTO icompra (codigo, seq, codprod, quant, unitario, cfop, cfop_dest, cst, basecalc, icms)
VALUES (500, 1, 19, 10, 36, 6102, 102, '000', 360, 12), (500, 2, 20, 20, 6, 6102, 102, '200', 120, 12);

SELECT usp_AcertaSequencia('pedido'), usp_AcertaSequencia('compra');

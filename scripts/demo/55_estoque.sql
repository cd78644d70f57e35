-- Goods in the deposit, and one transfer, consignment and production order. Products 1 to 20 keep their balances.
INSERT INTO transest (codigo, posicao, requerente, obs, coduser, codfil)
VALUES (usp_PegaNumero('TRANSEST'), 'F', 'SUPERVISOR', 'Excesso da gôndola', 1, 1);

INSERT INTO at_consig (codigo, data, resp, valor, obs, useratu, codfil)
VALUES (usp_PegaNumero('CONSIG'), current_date, 4, 130, 'Feijoada de sábado', 1, 1);

-- Ten orange cakes take two packs of sugar and four of corn meal.
INSERT INTO prodcad (codigo, codmat, quant) VALUES (141, 33, 2), (141, 48, 4);
INSERT INTO estout (codigo, rendprod, custoprod_op) VALUES (141, 10, 15);
INSERT INTO producao (codigo, resp, obs, coduser, codfil) VALUES (usp_PegaNumero('PRODUCAO'), 4, 'Encomenda', 1, 1);

SELECT usp_AtuEstoque(produto, localtimestamp, movto, CASE movto WHEN 'BL' THEN '' ELSE '1' END, quant, unitario, 0, lugar,
                      1, 1, info, -1, 0, 0, 0, false)
FROM (VALUES (21,  'BL', 'D', 60,  0,   ''),
             (22,  'BL', 'D', 40,  0,   ''),
             (23,  'BL', 'D', 25,  0,   ''),
             (24,  'TR', 'L', -30, 0,   '000001A'),
             (24,  'TR', 'D', 30,  0,   '000001B'),
             (25,  'TR', 'L', -12, 0,   '000002A'),
             (25,  'TR', 'D', 12,  0,   '000002B'),
             (27,  'CS', 'L', -10, 8.5, ''),
             (30,  'CS', 'L', -5,  9,   ''),
             (33,  'PS', 'L', -4,  0,   '141'),
             (48,  'PS', 'L', -8,  0,   '141'),
             (141, 'PS', 'L', 20,  0,   '141')) movimento (produto, movto, lugar, quant, unitario, info);

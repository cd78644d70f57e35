-- Billing: the restaurant's open order by boleto, and two from outside sellers, one of them for the blocked customer.
CREATE TEMPORARY TABLE pedido_de_exemplo AS
SELECT usp_PegaNumero('VENDA') AS codigo, usp_PegaNumero('ATPED') AS numero, *
FROM (VALUES ('A', 4, 2, 50, 20, -50), ('X', 1, 1, 12, 10, 0), ('X', 3, 3, 6, 30, 0))
     AS t (posicao, resp, produto, quant, unitario, descacres);

INSERT INTO venda (codigo, codoff, flagvnd, resp, valor, descacres, condicao, codfil)
SELECT codigo, numero, 'PE', resp, quant * unitario + descacres, descacres, 'P', 1 FROM pedido_de_exemplo;
INSERT INTO at_pedido (codigo, posicao, tipo, funario, planove, parcela, pagtobo, estoque, entrega, coduser)
SELECT codigo, posicao, 'F', 1, 3, 3, '1', 'L', 'S', 1 FROM pedido_de_exemplo;

INSERT INTO at_pedidoi (codigo, codprod, quant, unitario)
SELECT codigo, produto, quant, unitario FROM pedido_de_exemplo WHERE posicao = 'X';
SELECT usp_AtuEstoque(produto, localtimestamp(0), 'VE', codigo::text, -quant, unitario, 0, 'L', 1, 1, '', 0, 0, 0, 0, false)
FROM pedido_de_exemplo WHERE posicao = 'A';

DROP TABLE pedido_de_exemplo;

-- Lido pelos outros arquivos: as vendas que contam, e o que voltou delas, linha por linha.
CREATE OR REPLACE TEMPORARY VIEW vendida AS
SELECT v.*, coalesce(p.funario, 0) AS vendedor
FROM venda v
LEFT JOIN at_pedido p ON p.codigo = v.codigo
WHERE v.cancelado IS NULL AND coalesce(p.posicao, '') NOT IN ('A', 'X') AND coalesce(p.tipo, '') <> 'B';  -- B: um brinde

CREATE OR REPLACE TEMPORARY VIEW devolvida AS
SELECT d.codfil, d.emissao, coalesce(p.funario, 0) AS vendedor, r.codigo, r.quant, r.custo,
       round(r.quant * r.unitario, 2) + r.descacres AS valor
FROM (SELECT codfil, emissao, codigo, nvenda, 'DV' FROM devoluc WHERE posicao = 'F'
      UNION ALL
      SELECT codfil, emissao, codigo, 0, 'MI' FROM movintc WHERE movint = 6)  -- DEVOLUCAO DE VENDA
     d (codfil, emissao, codigo, nvenda, movto)
JOIN razaloja r ON r.processo = d.codigo::text AND r.movto = d.movto
LEFT JOIN at_pedido p ON p.codigo = d.nvenda
UNION ALL
SELECT c.codfil, c.dtentrada, 0, r.codigo, r.quant, r.custo, round(r.quant * r.unitario, 2)
FROM compra c
JOIN razaloja r ON r.info = c.codigo::text AND r.movto = 'CO'
WHERE c.posicao = 'F' AND EXISTS (SELECT FROM icompra i WHERE i.codigo = c.codigo AND i.codprod = r.codigo
                                  AND i.cfop % 1000 IN (201, 202, 410, 411));  -- a nota de uma empresa que devolve

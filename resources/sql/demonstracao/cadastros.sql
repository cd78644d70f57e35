-- What the spreadsheets do not say.
INSERT INTO sys_tefadmc (codigo, idbandtef) VALUES (1, 1), (2, 2);

INSERT INTO clisegto (codigo, nome, cc, ch, descvnd, vmindesc) VALUES
    (1, 'VAREJO',          '0', '0', 0, 0),
    (2, 'EMPRESAS',        '0', '0', 5, 200),
    (3, 'SOMENTE A VISTA', '1', '1', 0, 0);

UPDATE cliente SET segto = CASE codigo WHEN 4 THEN 2 WHEN 6 THEN 3 ELSE 1 END WHERE codigo <= 6;
UPDATE cliente SET posicao = 'B' WHERE codigo = 3;
INSERT INTO clidep (codigo, resp, nome, cpf) VALUES (1, 1, 'LUCAS SOUZA', '678.901.254-02');

UPDATE estoque SET lucro = 60, fornec = 7, quantm = 10 WHERE codigo <= 20;
INSERT INTO estinc (codigo, coduser) SELECT codigo, 1 FROM estoque;

INSERT INTO ibpt_ncm (ncm, descricao, aliqnac, aliqimp)
SELECT codncm, left(min(nome), 50), 13.45, 15.45 FROM estoque GROUP BY codncm
ON CONFLICT DO NOTHING;

-- A box of twelve, a tenth cheaper.
INSERT INTO estcod (codigo, ean, un, fator, difvenda) VALUES (8, pg_temp.gtin('1789990000008'), 'CX', 12, -10);

UPDATE estoque SET lote = '1' WHERE codigo = 9;
INSERT INTO estlote (codigo, nome, dtvalid) VALUES (1, 'L001', current_date + 30), (2, 'L002', current_date + 60);

INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2)
VALUES (11, 1, 6.49, current_date - 30, current_date + interval '365 days 23:59:59');
UPDATE estoque e SET promocv = p.promocv, promocdt1 = p.data1, promocdt2 = p.data2 FROM ipromoc p WHERE p.codprod = e.codigo;

INSERT INTO est_precoporquant (codprod, quant, valor, percdesc) VALUES (12, 6, 2.70, 10), (12, 12, 2.40, 20);

INSERT INTO at_preco (codprod, planove, venda) VALUES (2, 4, 21.00);

INSERT INTO itp (codigo, codprod, quant) VALUES (13, 1, 1), (13, 11, 2);

UPDATE estoque SET ippt = 'P', tipo = '04' WHERE codigo = 14;
INSERT INTO prodcad (codigo, codmat, quant) VALUES (14, 15, 8);
INSERT INTO estout (codigo, rendprod) VALUES (14, 10);

UPDATE estoque SET tipo = '09', fornec = 0, quantm = 0 WHERE codigo = 16;
UPDATE estoque SET situacao = 'I' WHERE codigo = 17;
UPDATE estoque SET origem = '2' WHERE codigo = 20;
UPDATE estoque SET fabric = 8 WHERE codigo IN (1, 3, 12);

-- Opening balances, each with the count in the ledger that explains it.
INSERT INTO estqt (codprod, codfil, lote, grade, cor, qtl, dt)
SELECT codprod, 1, lote, grade, cor, quant, current_date - 30
FROM (SELECT codigo, 0, 0, 0, 100 FROM estoque WHERE codigo NOT IN (9, 10, 16, 18)
      UNION ALL VALUES (9, 1, 0, 0, 10), (9, 2, 0, 0, 20)
      UNION ALL SELECT 10, 0, grade.codigo, cor.codigo, 5 FROM grade, cor) saldo (codprod, lote, grade, cor, quant);

INSERT INTO razaloja (codigo, codfil, data, tipo, movto, processo, quant, saldo, unitario, custo, lote, grade, cor, coduser)
SELECT q.codprod, q.codfil, q.dt, 'L', 'BL', 'INICIAL', q.qtl, q.qtl, e.custo, e.custo, q.lote, q.grade, q.cor, 1
FROM estqt q
JOIN estoque e ON e.codigo = q.codprod
ORDER BY q.codprod, q.lote, q.grade, q.cor;

-- Three brands of rice that share a price, and a product of the web shop.
INSERT INTO "similar" (codigo, nome) VALUES (1, 'ARROZ BRANCO 5KG');
UPDATE estoque SET "similar" = 1 WHERE codigo IN (21, 22, 23);
UPDATE estoque SET prodweb = '1' WHERE codigo = 24;
SELECT usp_AcertaSequencia(tabela)
FROM unnest('{filiais, usuario, clisegto, clidep, estlote, grupo, subgrupo, "similar"}'::regclass[]) tabela;

-- Without statistics the first searches of a large shop would ignore its indexes.
ANALYZE estoque, estcod, estqt, razaloja;

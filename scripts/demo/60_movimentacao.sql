-- Internal movements: five types, and a carcass with its cuts. No balance changes.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, substitem, transf) VALUES
    (1, 'ENTRADA AVULSA',                'E', 'C', 'F', '0', '0', '0'),
    (2, 'PERDA',                         'S', 'C', 'F', '1', '0', '0'),
    (3, 'SAIDA PENDENTE',                'S', 'V', 'P', '1', '1', '0'),
    (4, 'TRANSFERENCIA LOJA E DEPOSITO', 'S', 'C', 'F', '1', '0', '1');
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, nfelancto, cfoptribe, cfoptribi, cfopste, cfopsti,
                    cst1, cst2, cst3, cst4, piscof)
VALUES (5, 'DEVOLUCAO AO FORNECEDOR', 'S', 'C', 'F', '1', '1', 5202, 6202, 5411, 6411, '000', '060', '040', '041', 2);
INSERT INTO movintu (codigo, coduser) SELECT codigo, 1 FROM movint;

DO $$
DECLARE
    corte   record;
    produto integer;
    carcaca integer;
BEGIN
    FOR corte IN
        SELECT * FROM (VALUES ('CARCACA BOVINA KG',    20.00, 32.00, '02011000', NULL, NULL),
                              ('CARNE DE SEGUNDA KG',  12.00, 24.90, '02013000', 30,   '0'),
                              ('CARNE DE PRIMEIRA KG', 20.00, 44.90, '02013000', 70,   '1'))
            c (nome, custo, venda, ncm, rendimento, atualiza)
    LOOP
        INSERT INTO estoque (codigo, nome, descresumo, subgrupo, un, venda, custo, lucro, icms_sai, aliquota, piscof,
                             codncm, estgen, balanca, fornec)
        VALUES (usp_PegaNumero('estoque'), corte.nome, corte.nome, 3, 'KG', corte.venda, corte.custo, 60, 'T', 3, 6,
                corte.ncm, 2, '1', 7)
        RETURNING codigo INTO produto;
        IF carcaca IS NULL THEN
            carcaca := produto;
        ELSE
            INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, percent_perda, flagatucusto)
            VALUES (carcaca, produto, corte.rendimento, 5, corte.atualiza);
        END IF;
    END LOOP;
END
$$;

-- Labels of each size and colour, 11 and 12, to be loaded with psql and changed at will. Only a shop with Est_GradeCor has
-- their fields.

-- Sheets of A4 with 2 columns of 10.
INSERT INTO etiq_cad (codigo, nome, tabela, pwidth, plength, ptopmargin, pbottonmargin, pleftmargin, prightmargin,
                      pcolumns, pcolumnspace, qsizeheight)
VALUES (11, 'ROUPAS', 'P', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 27);
INSERT INTO etiq_comp (codigo, comp, posicao, cleft, ctop, cwidth, cheight, tamanho, estilo, alinhamento, comando, fonte) VALUES
    (11, '1', '2', 8,   6,  354, 1,  11, '2', '',  'nome',                                           'Arial'),
    (11, '4', '2', 4,   34, 0,   56, 0,  '',  '',  'eanSistema',                                     'Arial'),
    (11, '1', '2', 130, 30, 232, 1,  12, '2', 'D', $$if(grade > 0, descGrade + '  ' + descCor, '')$$, 'Arial'),
    (11, '1', '2', 130, 54, 232, 1,  22, '2', 'D', $$'R$ ' + FORMATNUMERIC('#,##0.00', vendaPromo)$$, 'Arial'),
    (11, '1', '2', 130, 86, 232, 1,  7,  '',  'D', $$if(vendaPromo < venda, 'OFERTA até ' + COPY(promocdt2, 1, 5) + ', de R$ ' + FORMATNUMERIC('#,##0.00', venda), '')$$, 'Arial');

-- A label printer's template, which is in the program folder. LPT1 is also a printer on the USB port.
INSERT INTO etiq_cad (codigo, nome, tabela, trat, impressora) VALUES (12, 'ROUPAS TERMICA', 'P', 'E', 'LPT1');
INSERT INTO etiq_comp (codigo, comando) VALUES (12, 'roupas.txt');

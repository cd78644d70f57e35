-- Sample layouts, 1 to 10, to be loaded with psql and changed at will. docs/labels.md explains the columns.

-- Sheets of labels: A4 with 2 columns of 10, or of 5.
INSERT INTO etiq_cad (codigo, nome, tabela, pwidth, plength, ptopmargin, pbottonmargin, pleftmargin, prightmargin,
                      pcolumns, pcolumnspace, qsizeheight) VALUES
    (1, 'GONDOLA',            'P', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 27),
    (2, 'PRECO POR QUANT.',   'A', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 27),
    (3, 'PRECO POR SITUACAO', 'B', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 27),
    (5, 'CARTAO DO CLIENTE',  'C', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 54),
    (6, 'ENDERECO',           'F', 210, 297, 13.5, 13.5, 5, 5, 2, 4, 27);

-- A label printer's template, which is in the program folder. LPT1 is also a printer on the USB port.
INSERT INTO etiq_cad (codigo, nome, tabela, trat, impressora) VALUES (4, 'TERMICA', 'P', 'E', 'LPT1');
INSERT INTO etiq_comp (codigo, comando) VALUES (4, 'termica.txt');

-- Documents: a header on each page, a line an item, and the totals at the end.
INSERT INTO etiq_cad (codigo, nome, tabela, pwidth, plength, ptopmargin, pbottonmargin, pleftmargin, prightmargin,
                      qsizeheight, cabecalho, rodape, sumario) VALUES
    (7,  'DAV',          'D', 210, 297, 10, 10, 10, 10, 5, 13, 9, '1'),
    (8,  'PEDIDO',       'V', 210, 297, 10, 10, 10, 10, 5, 13, 9, '1'),
    (9,  'CONSIGNACAO',  'E', 210, 297, 10, 10, 10, 10, 5, 13, 9, '1'),
    (10, 'MOVIMENTACAO', 'M', 210, 297, 10, 10, 10, 10, 5, 13, 9, '1');

-- Each component goes into every layout of its list.
INSERT INTO etiq_comp (codigo, comp, posicao, cleft, ctop, cwidth, cheight, tamanho, estilo, alinhamento, comando, fonte)
SELECT unnest(layouts::integer[]), comp, posicao, cleft, ctop, cwidth, cheight, tamanho, estilo, alinhamento, comando, 'Arial'
FROM (VALUES
    ('{1,2,3}', '1', '2', 8,   6,  354, 1,  11, '2', '',  $$nome$$),
    ('{1,2,3}', '4', '2', 4,   34, 0,   56, 0,  '',  '',  $$ean$$),
    ('{1}',     '1', '2', 130, 32, 232, 1,  30, '2', 'D', $$'R$ ' + FORMATNUMERIC('#,##0.00', vendaPromo)$$),
    ('{1}',     '1', '2', 130, 80, 232, 1,  7,  '',  'D', $$if(vendaPromo < venda, 'OFERTA até ' + COPY(promocdt2, 1, 5) + ', de R$ ' + FORMATNUMERIC('#,##0.00', venda) + ' - ', '') + un + ' - Cód. ' + codigo$$),
    ('{2,3}',   '1', '2', 130, 26, 232, 1,  20, '2', 'D', $$'R$ ' + FORMATNUMERIC('#,##0.00', vendaPromo)$$),
    ('{2}',     '1', '2', 130, 60, 232, 1,  9,  '',  'D', $$if(quant1 > 0, 'A partir de ' + quant1 + ': R$ ' + FORMATNUMERIC('#,##0.00', valorPorQt1), '')$$),
    ('{2}',     '1', '2', 130, 76, 232, 1,  9,  '',  'D', $$if(quant2 > 0, 'A partir de ' + quant2 + ': R$ ' + FORMATNUMERIC('#,##0.00', valorPorQt2), if(vendaPromo < venda, 'OFERTA até ' + COPY(promocdt2, 1, 5) + ', de R$ ' + FORMATNUMERIC('#,##0.00', venda), ''))$$),
    ('{3}',     '1', '2', 130, 60, 232, 1,  9,  '',  'D', $$if(valorSituacaoProduto1 > 0, situacaoProduto1 + ': R$ ' + FORMATNUMERIC('#,##0.00', valorSituacaoProduto1), '')$$),
    ('{3}',     '1', '2', 130, 76, 232, 1,  9,  '',  'D', $$if(valorSituacaoProduto2 > 0, situacaoProduto2 + ': R$ ' + FORMATNUMERIC('#,##0.00', valorSituacaoProduto2), '')$$),
    ('{3}',     '1', '2', 130, 90, 232, 1,  7,  '',  'D', $$if(vendaPromo < venda, 'OFERTA até ' + COPY(promocdt2, 1, 5) + ', de R$ ' + FORMATNUMERIC('#,##0.00', venda), '')$$),

    ('{5}', '2', '2', 22,  4,   324, 196, 0,  '',  '',  $$$$),
    ('{5}', '1', '2', 32,  18,  304, 1,   14, '2', 'C', $$'CARTÃO DO CLIENTE'$$),
    ('{5}', '1', '2', 32,  54,  304, 2,   11, '',  'C', $$nome$$),
    ('{5}', '1', '2', 32,  92,  304, 1,   8,  '',  'C', $$if(cidade <> '', cidade + ' - ' + estado, '')$$),
    ('{5}', '4', '2', 126, 120, 0,   67,  0,  '',  '',  $$codigo$$),

    ('{6}', '1', '2', 8, 14, 354, 1, 11, '2', '', $$nome$$),
    ('{6}', '1', '2', 8, 38, 354, 1, 10, '',  '', $$endereco + if(numero > 0, ', ' + numero, '') + ' ' + complem$$),
    ('{6}', '1', '2', 8, 58, 354, 1, 10, '',  '', $$bairro + ' - CEP ' + cep$$),
    ('{6}', '1', '2', 8, 78, 354, 1, 10, '',  '',  $$cidade + ' - ' + estado$$),

    ('{7,8,9,10}', '1', '1', 0,   0,   420, 1,  12, '2', '',  $$estab$$),
    ('{7}',        '1', '1', 420, 0,   298, 1,  12, '2', 'D', $$if(posicao = 'C', 'CANCELADO', if(posicao = 'L', 'SUBSTITUÍDO', 'DAV')) + ' Nº ' + FORMATNUMERIC('0000000000', codigo)$$),
    ('{8}',        '1', '1', 420, 0,   298, 1,  12, '2', 'D', $$if(posicao = 'C', 'CANCELADO', 'PEDIDO') + ' Nº ' + FORMATNUMERIC('00000000', codigo)$$),
    ('{9}',        '1', '1', 420, 0,   298, 1,  12, '2', 'D', $$'CONSIGNAÇÃO Nº ' + FORMATNUMERIC('00000000', codigo)$$),
    ('{10}',       '1', '1', 420, 0,   298, 1,  12, '2', 'D', $$'MOVIMENTAÇÃO Nº ' + FORMATNUMERIC('00000000', codigo)$$),
    ('{7,8,9,10}', '1', '1', 0,   22,  560, 1,  8,  '',  '',  $$enderecoEstab + ' - ' + cidadeEstab + '/' + ufEstab + ' - CNPJ ' + cnpjEstab$$),
    ('{7}',        '1', '1', 560, 22,  158, 1,  8,  '',  'D', $$emissao$$),
    ('{8,9}',      '1', '1', 560, 22,  158, 1,  8,  '',  'D', $$data$$),
    ('{10}',       '1', '1', 560, 22,  158, 1,  8,  '',  'D', $$dtStatus$$),
    ('{7,8,9,10}', '2', '1', 0,   44,  718, 50, 0,  '',  '',  $$$$),
    ('{7}',        '1', '1', 8,   52,  702, 1,  10, '',  '',  $$'Cliente: ' + respNome + '   ' + cpfcgc$$),
    ('{8,9}',      '1', '1', 8,   52,  702, 1,  10, '',  '',  $$'Cliente: ' + nome + '   ' + cpfcgc$$),
    ('{10}',       '1', '1', 8,   52,  702, 1,  10, '',  '',  $$descMovint + '   ' + respNome$$),
    ('{7}',        '1', '1', 8,   73,  702, 1,  8,  '2', '',  $$'NÃO É DOCUMENTO FISCAL - NÃO É VÁLIDO COMO RECIBO E COMO GARANTIA DE MERCADORIA - NÃO COMPROVA PAGAMENTO'$$),
    ('{8}',        '1', '1', 8,   72,  702, 1,  9,  '',  '',  $$if(endereco <> '', endereco + if(complemento <> '', ' ' + complemento, '') + ' - ', '') + if(bairro <> '', bairro + ' - ', '') + cidade$$),
    ('{9}',        '1', '1', 8,   72,  702, 1,  9,  '',  '',  $$if(endereco <> '', endereco + if(complem <> '', ' ' + complem, '') + ' - ', '') + if(bairro <> '', bairro + ' - ', '') + cidade$$),
    ('{10}',       '1', '1', 8,   72,  702, 1,  9,  '',  '',  $$'Operador: ' + usuario$$),
    ('{7,8,9,10}', '1', '1', 0,   106, 56,  1,  9,  '2', 'D', $$'Código'$$),
    ('{7,8,9,10}', '1', '1', 68,  106, 360, 1,  9,  '2', '',  $$'Descrição'$$),
    ('{7,8,9,10}', '1', '1', 430, 106, 100, 1,  9,  '2', 'D', $$'Quant.'$$),
    ('{7,8,9,10}', '1', '1', 534, 106, 90,  1,  9,  '2', 'D', $$'Unitário'$$),
    ('{7,8,9,10}', '1', '1', 628, 106, 90,  1,  9,  '2', 'D', $$'Total'$$),
    ('{7,8,9,10}', '2', '1', 0,   124, 718, 0,  0,  '',  '',  $$$$),

    ('{7,8,9,10}', '1', '2', 0,   1, 56,  1, 9, '', 'D', $$codprod$$),
    ('{7}',        '1', '2', 68,  1, 360, 1, 9, '', '',  $$descItem$$),
    ('{8}',        '1', '2', 68,  1, 360, 1, 9, '', '',  $$descricaoItem$$),
    ('{9}',        '1', '2', 68,  1, 360, 1, 9, '', '',  $$descricao$$),
    ('{10}',       '1', '2', 68,  1, 360, 1, 9, '', '',  $$descProd$$),
    ('{7,8,9}',    '1', '2', 430, 1, 100, 1, 9, '', 'D', $$quant + ' ' + un$$),
    ('{10}',       '1', '2', 430, 1, 100, 1, 9, '', 'D', $$if(quant < 0, -quant, quant) + ' ' + unProd$$),
    ('{7,8,9,10}', '1', '2', 534, 1, 90,  1, 9, '', 'D', $$FORMATNUMERIC('#,##0.00', unitario)$$),
    ('{7}',        '1', '2', 628, 1, 90,  1, 9, '', 'D', $$FORMATNUMERIC('#,##0.00', quant * unitario + descAcres_Item)$$),
    ('{8}',        '1', '2', 628, 1, 90,  1, 9, '', 'D', $$FORMATNUMERIC('#,##0.00', quant * unitario + descAcresItem)$$),
    ('{9}',        '1', '2', 628, 1, 90,  1, 9, '', 'D', $$FORMATNUMERIC('#,##0.00', quant * unitario)$$),
    ('{10}',       '1', '2', 628, 1, 90,  1, 9, '', 'D', $$FORMATNUMERIC('#,##0.00', if(quant < 0, -quant, quant) * unitario)$$),

    ('{7,8,9,10}', '2', '3', 0,   4,  718, 0, 0,  '',  '',  $$$$),
    ('{7,8,9,10}', '1', '3', 0,   10, 200, 1, 9,  '',  '',  $$COUNT + ' item(ns)'$$),
    ('{7}',        '1', '3', 318, 10, 400, 1, 9,  '',  'D', $$'Itens: ' + FORMATNUMERIC('#,##0.00', total - descAcres) + '    Desc./Acrésc.: ' + FORMATNUMERIC('#,##0.00', descAcres)$$),
    ('{8}',        '1', '3', 318, 10, 400, 1, 9,  '',  'D', $$'Itens: ' + FORMATNUMERIC('#,##0.00', valor - descAcres) + '    Desc./Acrésc.: ' + FORMATNUMERIC('#,##0.00', descAcres)$$),
    ('{7}',        '1', '3', 0,   32, 510, 1, 9,  '',  '',  $$if(dtValid <> '', 'Válido até ' + dtValid, '')$$),
    ('{8}',        '1', '3', 0,   32, 510, 1, 9,  '',  '',  $$if(natureza = 'B', 'Bonificação', planoVenda + if(entrada > 0, ' - entrada de ' + FORMATNUMERIC('#,##0.00', entrada), '') + if(parcela > 0, ' - ' + parcela + ' x ' + FORMATNUMERIC('#,##0.00', valor_plano1) + ', a primeira em ' + vencto_plano1, ''))$$),
    ('{7}',        '1', '3', 518, 30, 200, 1, 12, '2', 'D', $$'Total: ' + FORMATNUMERIC('#,##0.00', total)$$),
    ('{8}',        '1', '3', 518, 30, 200, 1, 12, '2', 'D', $$'Total: ' + FORMATNUMERIC('#,##0.00', valor)$$),
    ('{9}',        '1', '3', 518, 10, 200, 1, 12, '2', 'D', $$'Total: ' + FORMATNUMERIC('#,##0.00', SUM(FORMATNUMERIC('0.00', quant * unitario)))$$),
    ('{10}',       '1', '3', 518, 10, 200, 1, 12, '2', 'D', $$'Total: ' + FORMATNUMERIC('#,##0.00', SUM(FORMATNUMERIC('0.00', if(quant < 0, -quant, quant) * unitario)))$$),
    ('{7,8,10}',   '1', '3', 0,   56, 718, 2, 9,  '3', '',  $$obs$$),
    ('{9}',        '1', '3', 0,   56, 718, 2, 9,  '3', '',  $$obs_consig$$)
) componente (layouts, comp, posicao, cleft, ctop, cwidth, cheight, tamanho, estilo, alinhamento, comando);

-- The demonstration shop, as its owner would fill in the spreadsheets. Every name, document and price is invented. docs/database.md lists what is worth trying.
INSERT INTO filiais (codigo, nome, fantasia, sigla, cnpj, inscest, endereco, numero, bairro, cidade, cep, fone, email,
                     enquadfisco)
VALUES (1, 'MERCADO BOA COMPRA LTDA', 'MERCADO BOA COMPRA', 'MATRIZ', '11.222.333/0001-81', '110042490114',
        'RUA DAS PALMEIRAS', 100, 'CENTRO', 3550308, '01.226-010', '1130001000', 'contato@boacompra.example', 3);

INSERT INTO pessoa VALUES
    (1,  'C', 'MARIA APARECIDA SOUZA',           '123.456.709-16',     '',       'RUA DAS ACACIAS',       120,  'JARDIM PAULISTA',     3550308, '01.415-000', '1130001001', 1000),
    (2,  'C', 'JOAO CARLOS PEREIRA',             '234.567.810-08',     '',       'AVENIDA DOS IPES',      2500, 'VILA MARIANA',        3550308, '04.101-000', '1130001002', 200),
    (3,  'C', 'ANA LUCIA FERREIRA',              '345.678.921-19',     '',       'RUA DO BOSQUE',         45,   'MOOCA',               3550308, '03.104-000', '1130001003', 500),
    (4,  'C', 'RESTAURANTE SABOR DA TERRA LTDA', '22.333.444/0001-81', 'ISENTO', 'RUA DA QUITANDA',       88,   'CENTRO',              3550308, '01.012-010', '1130001004', 5000),
    (5,  'C', 'PEDRO HENRIQUE LIMA',             '456.789.032-92',     '',       'RUA DO FAROL',          310,  'BARRA',               2927408, '40.140-650', '7130001005', 800),
    (6,  'C', 'CLARA NOGUEIRA DIAS',             '567.890.143-57',     '',       'TRAVESSA DAS FLORES',   7,    'LAPA',                3550308, '05.069-000', '1130001006', 0),
    (7,  'F', 'DISTRIBUIDORA VALE VERDE LTDA',   '33.444.555/0001-81', 'ISENTO', 'RODOVIA DOS TROPEIROS', 1500, 'DISTRITO INDUSTRIAL', 3106200, '30.640-000', '3130001007', 0),
    (8,  'B', 'ALIMENTOS SERRA AZUL S.A.',       '44.555.666/0001-81', 'ISENTO', 'ESTRADA DA SERRA',      900,  'CIDADE INDUSTRIAL',   4106902, '81.170-300', '4130001008', 0),
    (9,  'T', 'TRANSPORTES ROTA CERTA LTDA',     '55.666.777/0001-81', 'ISENTO', 'AVENIDA MARGINAL',      4100, 'VILA MARIA',          3550308, '02.110-000', '1130001009', 0),
    (10, 'P', 'ROBERTO ALVES REPRESENTACOES',    '66.777.888/0001-81', 'ISENTO', 'RUA DO COMERCIO',       15,   'CENTRO',              3550308, '01.013-010', '1130001010', 0),
    (11, 'O', 'PAGAFACIL CARTOES S.A.',          '77.888.999/0001-81', 'ISENTO', 'AVENIDA CENTRAL',       1000, 'BELA VISTA',          3550308, '01.310-100', '1130001011', 0);

INSERT INTO cartao VALUES
    (1, 'PAGAFACIL CREDITO', 11, 'C', 30, 2.5, 3.5),
    (2, 'PAGAFACIL DEBITO',  11, 'D', 1,  1.2, 0);

INSERT INTO grupo (codigo, nome) VALUES (1, 'ALIMENTOS'), (2, 'BEBIDAS'), (3, 'CASA E CUIDADOS'), (4, 'VESTUARIO'), (5, 'SERVICOS');
INSERT INTO subgrupo (codigo, nome, grupo) VALUES
    (1, 'MERCEARIA', 1), (2, 'DOCES E BISCOITOS', 1), (3, 'FRIOS E LATICINIOS', 1), (4, 'BEBIDAS', 2), (5, 'PADARIA', 1),
    (6, 'HORTIFRUTI', 1), (7, 'HIGIENE', 3), (8, 'LIMPEZA', 3), (9, 'BAZAR', 3), (10, 'ROUPAS', 4), (11, 'SERVICOS', 5);

-- Products 1 to 20 each show one feature; the others fill the shelves up to the setting pdv.produtos.
INSERT INTO produto (codigo, nome, subgrupo, unidade, venda, icms, aliquota, piscofins, ncm, cest) VALUES
    (1,  'CAFE TORRADO SERRA AZUL 250G',     1,  'UN', 10.00, 'T', 18, 6, '09012100', ''),
    (2,  'AZEITE DE OLIVA BOM SABOR 250ML',  1,  'UN', 20.00, 'T', 18, 1, '15092000', ''),
    (3,  'CERVEJA ARTESANAL SERRA AZUL 1L',  4,  'UN', 30.00, 'F', 0,  4, '22030000', '0302100'),
    (4,  'OVOS BRANCOS DUZIA',               6,  'UN', 12.00, 'I', 0,  6, '04072100', ''),
    (5,  'LIVRO RECEITAS DA FAZENDA',        9,  'UN', 40.00, 'N', 0,  6, '49019900', ''),
    (6,  'QUEIJO MUSSARELA KG',              3,  'KG', 39.90, 'T', 12, 6, '04061010', ''),
    (7,  'BANANA PRATA KG',                  6,  'KG', 6.99,  'I', 0,  6, '08039000', ''),
    (8,  'GUARANA PRIMAVERA LATA 350ML',     4,  'UN', 4.00,  'F', 0,  4, '22021000', '0301002'),
    (9,  'IOGURTE NATURAL VALE VERDE 170G',  3,  'UN', 3.50,  'T', 12, 6, '04032000', ''),
    (10, 'CAMISETA BASICA DE ALGODAO',       10, 'UN', 49.90, 'T', 18, 1, '61091000', ''),
    (11, 'CHOCOLATE AO LEITE BOM SABOR 90G', 2,  'UN', 8.00,  'T', 18, 1, '18063210', ''),
    (12, 'AGUA MINERAL SERRA AZUL 1,5L',     4,  'UN', 3.00,  'F', 0,  4, '22011000', '0300500'),
    (13, 'CESTA CAFE DA MANHA',              1,  'UN', 45.00, 'T', 18, 1, '21069090', ''),
    (14, 'PAO FRANCES KG',                   5,  'KG', 16.90, 'T', 7,  6, '19059090', ''),
    (15, 'FARINHA DE TRIGO A GRANEL KG',     1,  'KG', 4.80,  'T', 7,  6, '11010010', ''),
    (16, 'SERVICO DE ENTREGA',               11, 'SE', 15.00, 'N', 0,  8, '00000000', ''),
    (17, 'PANETONE BOM SABOR 400G',          2,  'UN', 22.90, 'T', 18, 1, '19052010', ''),
    (18, 'MEL SILVESTRE VALE VERDE 300G',    1,  'UN', 24.50, 'T', 18, 1, '04090000', ''),
    (19, 'COLONIA PRIMAVERA 100ML',          7,  'UN', 59.90, 'T', 25, 4, '33030020', ''),
    (20, 'AZEITONA VERDE IMPORTADA 200G',    1,  'UN', 9.80,  'T', 18, 1, '20057000', '');

WITH artigo (ordem, nome, medida, subgrupo, venda, icms_sai, aliquota, piscof, ncm, cest) AS (VALUES
    (0,  'ARROZ BRANCO',         '5KG',      1, 27.90, 'T', 7,  6, '10063021', ''),
    (1,  'ARROZ INTEGRAL',       '1KG',      1, 7.90,  'T', 7,  6, '10063011', ''),
    (2,  'FEIJAO CARIOCA',       '1KG',      1, 8.50,  'T', 7,  6, '07133399', ''),
    (3,  'FEIJAO PRETO',         '1KG',      1, 8.90,  'T', 7,  6, '07133319', ''),
    (4,  'ACUCAR REFINADO',      '1KG',      1, 4.90,  'T', 7,  6, '17019900', ''),
    (5,  'SAL REFINADO',         '1KG',      1, 2.50,  'T', 7,  1, '25010020', ''),
    (6,  'OLEO DE SOJA',         '900ML',    1, 7.50,  'T', 7,  6, '15079011', ''),
    (7,  'MACARRAO ESPAGUETE',   '500G',     1, 4.50,  'T', 7,  6, '19021900', ''),
    (8,  'FARINHA DE MANDIOCA',  '500G',     1, 5.50,  'T', 7,  6, '11062000', ''),
    (9,  'FUBA DE MILHO',        '500G',     1, 3.50,  'T', 7,  6, '11022000', ''),
    (10, 'MOLHO DE TOMATE',      '300G',     1, 2.90,  'T', 18, 1, '21032010', ''),
    (11, 'MAIONESE',             '500G',     1, 8.90,  'T', 18, 1, '21039011', ''),
    (12, 'VINAGRE DE ALCOOL',    '750ML',    1, 2.90,  'T', 18, 1, '22090000', ''),
    (13, 'MILHO VERDE',          '170G',     1, 3.90,  'T', 18, 1, '20058000', ''),
    (14, 'SARDINHA EM OLEO',     '125G',     1, 5.90,  'T', 7,  1, '16041310', ''),
    (15, 'AVEIA EM FLOCOS',      '200G',     1, 4.90,  'T', 18, 1, '11041200', ''),
    (16, 'CHA MATE',             '250G',     1, 7.90,  'T', 18, 1, '09030090', ''),
    (17, 'BISCOITO RECHEADO',    '130G',     2, 2.90,  'T', 18, 1, '19053100', ''),
    (18, 'BISCOITO AGUA E SAL',  '350G',     2, 5.50,  'T', 18, 1, '19053100', ''),
    (19, 'ACHOCOLATADO EM PO',   '400G',     2, 9.50,  'T', 18, 1, '18069000', ''),
    (20, 'GOIABADA',             '300G',     2, 5.90,  'T', 18, 1, '20079990', ''),
    (21, 'GELATINA DE MORANGO',  '25G',      2, 1.90,  'T', 18, 1, '21069029', ''),
    (22, 'BALA DE HORTELA',      '100G',     2, 3.90,  'T', 18, 1, '17049020', ''),
    (23, 'DOCE DE LEITE',        '400G',     2, 11.90, 'T', 18, 1, '19019020', ''),
    (24, 'LEITE INTEGRAL',       '1L',       3, 5.50,  'T', 7,  6, '04012010', ''),
    (25, 'LEITE CONDENSADO',     '395G',     3, 7.50,  'T', 18, 1, '04029900', ''),
    (26, 'CREME DE LEITE',       '200G',     3, 3.90,  'T', 18, 1, '04015021', ''),
    (27, 'MANTEIGA COM SAL',     '200G',     3, 12.90, 'T', 7,  6, '04051000', ''),
    (28, 'MARGARINA',            '500G',     3, 7.90,  'T', 7,  6, '15171000', ''),
    (29, 'REQUEIJAO CREMOSO',    '200G',     3, 8.50,  'T', 12, 6, '04061090', ''),
    (30, 'LINGUICA CALABRESA',   '400G',     3, 14.90, 'T', 7,  1, '16010000', ''),
    (31, 'PRESUNTO FATIADO',     '200G',     3, 8.90,  'T', 18, 1, '16024100', ''),
    (32, 'REFRIGERANTE COLA',    '2L',       4, 8.90,  'F', 0,  4, '22021000', '0301001'),
    (33, 'REFRIGERANTE LARANJA', '2L',       4, 7.90,  'F', 0,  4, '22021000', '0301001'),
    (34, 'CERVEJA PILSEN LATA',  '350ML',    4, 3.90,  'F', 0,  4, '22030000', '0302103'),
    (35, 'AGUA COM GAS',         '500ML',    4, 2.50,  'F', 0,  4, '22011000', '0300500'),
    (36, 'SUCO DE UVA',          '1L',       4, 13.90, 'T', 18, 1, '20096100', ''),
    (37, 'VINHO TINTO SECO',     '750ML',    4, 32.90, 'T', 25, 1, '22042100', ''),
    (38, 'PAO DE FORMA',         '450G',     5, 7.90,  'T', 7,  1, '19059010', ''),
    (39, 'TORRADA',              '140G',     5, 4.90,  'T', 18, 1, '19054000', ''),
    (40, 'BOLO DE LARANJA',      '300G',     5, 10.90, 'T', 18, 1, '19052090', ''),
    (41, 'ALFACE CRESPA',        'UNIDADE',  6, 3.50,  'I', 0,  6, '07051900', ''),
    (42, 'TOMATE CEREJA',        '250G',     6, 6.90,  'I', 0,  6, '07020000', ''),
    (43, 'MORANGO',              '250G',     6, 9.90,  'I', 0,  6, '08101000', ''),
    (44, 'SABONETE',             '85G',      7, 2.50,  'F', 0,  4, '34011190', '2003400'),
    (45, 'CREME DENTAL',         '90G',      7, 4.90,  'F', 0,  6, '33061000', '2002300'),
    (46, 'XAMPU',                '350ML',    7, 14.90, 'F', 0,  4, '33051000', '2001700'),
    (47, 'PAPEL HIGIENICO',      '12 ROLOS', 7, 18.90, 'F', 0,  6, '48181000', '2004300'),
    (48, 'DESODORANTE',          '150ML',    7, 13.90, 'F', 0,  4, '33072010', '2002700'),
    (49, 'DETERGENTE LIQUIDO',   '500ML',    8, 2.50,  'T', 18, 1, '34025000', ''),
    (50, 'SABAO EM PO',          '800G',     8, 12.90, 'T', 18, 1, '34025000', ''),
    (51, 'AGUA SANITARIA',       '1L',       8, 3.90,  'T', 18, 1, '28289011', ''),
    (52, 'AMACIANTE',            '2L',       8, 10.90, 'T', 18, 1, '38099190', ''),
    (53, 'ESPONJA DE LIMPEZA',   '3 UN',     8, 4.50,  'T', 18, 1, '68053090', ''),
    (54, 'SACO DE LIXO',         '50L',      8, 11.90, 'T', 18, 1, '39232190', ''),
    (55, 'PILHA ALCALINA AA',    '2 UN',     9, 9.90,  'T', 18, 1, '85061019', ''),
    (56, 'VELA BRANCA',          '8 UN',     9, 6.90,  'T', 18, 1, '34060000', ''),
    (57, 'CADERNO ESPIRAL',      '96 FLS',   9, 15.90, 'T', 18, 1, '48202000', ''),
    (58, 'PAPEL ALUMINIO',       '7,5M',     9, 6.50,  'T', 18, 1, '76071190', ''),
    (59, 'GUARDANAPO DE PAPEL',  '50 UN',    9, 2.90,  'T', 18, 1, '48183000', '')
), marca (ordem, nome, fator) AS (VALUES (0, 'BOM SABOR', 1), (1, 'PRIMAVERA', 0.9), (2, 'VALE VERDE', 1.15))
INSERT INTO produto (codigo, nome, subgrupo, unidade, venda, icms, aliquota, piscofins, ncm, cest)
SELECT 21 + n, concat_ws(' ', a.nome, m.nome, a.medida, 'REF ' || nullif(n / 180, 0)), a.subgrupo, 'UN',
       round(a.venda * m.fator, 1) - 0.01, a.icms_sai, a.aliquota, a.piscof, a.ncm, a.cest
FROM generate_series(0, current_setting('pdv.produtos')::integer - 21) n
JOIN artigo a ON a.ordem = n / 3 % 60
JOIN marca m ON m.ordem = n % 3;

UPDATE produto SET custo = round(venda::numeric * 0.625, 2),
                   codigo_de_barras = CASE unidade WHEN 'UN' THEN pg_temp.gtin('789990' || lpad(codigo::text, 6, '0')) END;

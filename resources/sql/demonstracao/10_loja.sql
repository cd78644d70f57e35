-- The demonstration shop. Every name, document and price is invented. docs/database.md lists what is worth trying.
INSERT INTO filiais (codigo, nome, fantasia, sigla, cnpj, inscest, endereco, numero, bairro, cidade, cep, fone, email,
                     enquadfisco, bancobol)
VALUES (1, 'MERCADO BOA COMPRA LTDA', 'MERCADO BOA COMPRA', 'MATRIZ', '11.222.333/0001-81', '110042490114',
        'RUA DAS PALMEIRAS', 100, 'CENTRO', 3550308, '01.226-010', '1130001000', 'contato@boacompra.example', 3, 1);

INSERT INTO at_funario (codigo, nome) VALUES (1, 'CARLOS MENDES'), (2, 'BEATRIZ ROCHA'), (3, 'DIEGO TAVARES');

INSERT INTO at_planove (codigo, nome, modalidade, tabpreco, descacresi, descmaxp, descmaxi, descmaxsup, diasprazo,
                        nparcelas, nparcsup, ndiasparc, prefixorec, cc) VALUES
    (1, 'A VISTA',          'V', '0', 0,  10, 10, 30, 0,  1, 1, 0,  'PE', '0'),
    (2, '30 DIAS',          'P', '0', 0,  5,  5,  15, 30, 1, 2, 30, 'CC', '1'),
    (3, 'CREDIARIO EM 3X',  'P', '0', 0,  5,  5,  15, 30, 3, 6, 30, 'CC', '1'),
    (4, 'TABELA A PRAZO',   'P', '1', 10, 5,  5,  15, 30, 6, 10, 30, 'CC', '1');

INSERT INTO davop (codigo, nome, tratestoque, bloqvencido, bloqbloqueado, dtvalid, diasvalid) VALUES
    (1, 'ORCAMENTO', 1, '0', '0', '1', 10),
    (2, 'PEDIDO',    3, '1', '1', '0', 0);

INSERT INTO portador (codigo, nome) VALUES (2, 'CHEQUES'), (3, 'CARTOES'), (4, 'BANCO');

INSERT INTO chpagb (codigo, nome, nbanco, agencia, dvagencia, conta, dvconta, infoaux, cedente, carteira, localpag, instrucao)
VALUES (1, 'CONTA COBRANCA', '001', '1234', '3', '56789', '2', '1234567', '567892', '17',
        'PAGAVEL EM QUALQUER BANCO ATE O VENCIMENTO', 'APOS O VENCIMENTO COBRAR MULTA DE 2%');

INSERT INTO admc (codigo, nome, resp, op, ndias, taxa, taxap) VALUES
    (1, 'PAGAFACIL CREDITO', 11, 'C', 30, 2.5, 3.5),
    (2, 'PAGAFACIL DEBITO',  11, 'D', 1,  1.2, 0);
INSERT INTO sys_tefadmc (codigo, idbandtef) VALUES (1, 1), (2, 2);

INSERT INTO clisegto (codigo, nome, cc, ch, descvnd, vmindesc) VALUES
    (1, 'VAREJO',          '0', '0', 0, 0),
    (2, 'EMPRESAS',        '0', '0', 5, 200),
    (3, 'SOMENTE A VISTA', '1', '1', 0, 0);

INSERT INTO cliente (codigo, tpcad, nome, cpfcgc, inscestrg, endereco, numero, bairro, municipio, cep, fone1, segto,
                     posicao, limite) VALUES
    (1,  'C', 'MARIA APARECIDA SOUZA',           '123.456.709-16',     '',       'RUA DAS ACACIAS',       120,  'JARDIM PAULISTA',     3550308, '01.415-000', '1130001001', 1, 'L', 1000),
    (2,  'C', 'JOAO CARLOS PEREIRA',             '234.567.810-08',     '',       'AVENIDA DOS IPES',      2500, 'VILA MARIANA',        3550308, '04.101-000', '1130001002', 1, 'L', 200),
    (3,  'C', 'ANA LUCIA FERREIRA',              '345.678.921-19',     '',       'RUA DO BOSQUE',         45,   'MOOCA',               3550308, '03.104-000', '1130001003', 1, 'B', 500),
    (4,  'C', 'RESTAURANTE SABOR DA TERRA LTDA', '22.333.444/0001-81', 'ISENTO', 'RUA DA QUITANDA',       88,   'CENTRO',              3550308, '01.012-010', '1130001004', 2, 'L', 5000),
    (5,  'C', 'PEDRO HENRIQUE LIMA',             '456.789.032-92',     '',       'RUA DO FAROL',          310,  'BARRA',               2927408, '40.140-650', '7130001005', 1, 'L', 800),
    (6,  'C', 'CLARA NOGUEIRA DIAS',             '567.890.143-57',     '',       'TRAVESSA DAS FLORES',   7,    'LAPA',                3550308, '05.069-000', '1130001006', 3, 'L', 0),
    (7,  'F', 'DISTRIBUIDORA VALE VERDE LTDA',   '33.444.555/0001-81', 'ISENTO', 'RODOVIA DOS TROPEIROS', 1500, 'DISTRITO INDUSTRIAL', 3106200, '30.640-000', '3130001007', 0, 'L', 0),
    (8,  'B', 'ALIMENTOS SERRA AZUL S.A.',       '44.555.666/0001-81', 'ISENTO', 'ESTRADA DA SERRA',      900,  'CIDADE INDUSTRIAL',   4106902, '81.170-300', '4130001008', 0, 'L', 0),
    (9,  'T', 'TRANSPORTES ROTA CERTA LTDA',     '55.666.777/0001-81', 'ISENTO', 'AVENIDA MARGINAL',      4100, 'VILA MARIA',          3550308, '02.110-000', '1130001009', 0, 'L', 0),
    (10, 'P', 'ROBERTO ALVES REPRESENTACOES',    '66.777.888/0001-81', 'ISENTO', 'RUA DO COMERCIO',       15,   'CENTRO',              3550308, '01.013-010', '1130001010', 0, 'L', 0),
    (11, 'O', 'PAGAFACIL CARTOES S.A.',          '77.888.999/0001-81', 'ISENTO', 'AVENIDA CENTRAL',       1000, 'BELA VISTA',          3550308, '01.310-100', '1130001011', 0, 'L', 0);
UPDATE cliente SET codfil = 1 WHERE codigo <> 999999;

INSERT INTO clidep (codigo, resp, nome, cpf) VALUES (1, 1, 'LUCAS SOUZA', '678.901.254-02');

-- Invoices: a taxpayer of another state with a delivery address, a carrier's truck, and rates for sales to Bahia.
WITH empresa AS (
    INSERT INTO cliente (codigo, tpcad, nome, cpfcgc, inscestrg, endereco, numero, bairro, municipio, cep, fone1, segto,
                         posicao, limite, codfil)
    VALUES (usp_PegaNumero('cliente'), 'C', 'EMPORIO DAS GERAIS LTDA', '99.000.111/0001-65', '0629876540067',
            'AVENIDA DO CONTORNO', 2200, 'FLORESTA', 3106200, '30.110-012', '3130001012', 2, 'L', 10000, 1)
    RETURNING codigo)
INSERT INTO cliend (codigo, resp, endereco, numero, compto, bairro, municipio, cep, posicao)
SELECT usp_PegaNumero('cliend'), codigo, 'RUA DOS ARMAZENS', 40, 'GALPAO 2', 'SAO FRANCISCO', 3106200, '31.255-000', 'F'
FROM empresa;

UPDATE cliente SET trans_placa = 'RTC1A23', trans_uf = 'SP' WHERE codigo = 9;

INSERT INTO esticmsinteruf (codigo, uf, aliqicms, aliqfcp)
SELECT produto, 'BA', 7, 2 FROM generate_series(1, 3) produto
WHERE NOT EXISTS (SELECT FROM esticmsinteruf WHERE codigo = produto AND uf = 'BA');

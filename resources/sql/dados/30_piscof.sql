-- Only for a shop that has no classes. Class 2 is the one that invoices of a Simples Nacional store use.
INSERT INTO piscof (codigo, descricao, entrada, saida, aliqpis, aliqcofins)
SELECT *
FROM (VALUES (1, 'TRIBUTADO - NAO CUMULATIVO', '50', '01', 1.65, 7.6),
             (2, 'OUTRAS OPERACOES',           '98', '49', 0,    0),
             (3, 'TRIBUTADO - CUMULATIVO',     '70', '01', 0.65, 3),
             (4, 'MONOFASICO',                 '70', '04', 0,    0),
             (5, 'SUBSTITUICAO TRIBUTARIA',    '75', '05', 0,    0),
             (6, 'ALIQUOTA ZERO',              '73', '06', 0,    0),
             (7, 'ISENTO',                     '71', '07', 0,    0),
             (8, 'SEM INCIDENCIA',             '74', '08', 0,    0),
             (9, 'COM SUSPENSAO',              '72', '09', 0,    0)) classe
WHERE NOT EXISTS (SELECT FROM piscof);
SELECT usp_AcertaSequencia('piscof');

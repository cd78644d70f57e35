-- The groups of the shop's goods and their subgroups, which each product names.
INSERT INTO grupo (codigo, nome) VALUES (1, 'VESTUARIO'), (2, 'ACESSORIOS');
-- "qntint" is '1' for what is sold in whole quantities only.
INSERT INTO subgrupo (codigo, nome, grupo, qntint) VALUES
    (1, 'CAMISETAS', 1, '1'), (2, 'CALCAS', 1, '1'), (3, 'MEIAS', 1, '1'), (4, 'CINTOS', 2, '1'),
    (5, 'TECIDOS', 2, '0');
SELECT usp_AcertaSequencia('grupo'), usp_AcertaSequencia('subgrupo');

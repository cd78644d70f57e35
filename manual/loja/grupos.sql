-- Os grupos das mercadorias da loja, e os subgrupos, que cada produto nomeia.
INSERT INTO grupo (codigo, nome) VALUES (1, 'VESTUARIO'), (2, 'ACESSORIOS');
-- "qntint" é '1' onde só se vende inteiro, como aos pares. '0' é o certo onde há mangueira ou cabo entre as conexões: o que é
-- UN já só se vende inteiro.
INSERT INTO subgrupo (codigo, nome, grupo, qntint) VALUES
    (1, 'CAMISETAS', 1, '1'), (2, 'CALCAS', 1, '1'), (3, 'MEIAS', 1, '1'), (4, 'CINTOS', 2, '1'),
    (5, 'TECIDOS', 2, '0');
SELECT usp_AcertaSequencia('grupo'), usp_AcertaSequencia('subgrupo');

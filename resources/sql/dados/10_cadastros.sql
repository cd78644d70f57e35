INSERT INTO cliente (codigo, nome) VALUES (999999, 'CONSUMIDOR FINAL') ON CONFLICT DO NOTHING;

INSERT INTO portador (codigo, nome) VALUES (1, 'CARTEIRA') ON CONFLICT DO NOTHING;
SELECT usp_AcertaSequencia('portador');

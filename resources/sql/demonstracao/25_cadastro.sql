-- Three brands of rice that share a price, a product of the web shop, and some revenue natures.
INSERT INTO "similar" (codigo, nome) VALUES (1, 'ARROZ BRANCO 5KG');
SELECT usp_AcertaSequencia('"similar"');
UPDATE estoque SET "similar" = 1 WHERE codigo IN (21, 22, 23);
UPDATE estoque SET prodweb = '1' WHERE codigo = 24;

INSERT INTO estnatrecpiscof (cst, codnatrec, descricao) VALUES
    ('04', 202, 'PERFUMARIA, TOUCADOR E HIGIENE PESSOAL'),
    ('04', 423, 'CERVEJAS DE MALTE'),
    ('04', 999, 'OUTROS PRODUTOS'),
    ('06', 105, 'LEGUMES SECOS, ARROZ E FARINHAS'),
    ('06', 116, 'HORTALICAS E FRUTAS'),
    ('06', 121, 'CESTA BASICA'),
    ('06', 999, 'OUTROS PRODUTOS'),
    ('07', 999, 'OUTRAS RECEITAS ISENTAS'),
    ('08', 999, 'OUTRAS RECEITAS SEM INCIDENCIA')
ON CONFLICT DO NOTHING;

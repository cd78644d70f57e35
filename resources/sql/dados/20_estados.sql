-- The states: capital, standard ICMS rate, and whether goods sent from it to the other states bear 7% instead of 12%.
CREATE TEMPORARY TABLE estado (uf, ibge_capital, capital, icms, sul_sudeste) AS VALUES
    ('RO', 1100205, 'PORTO VELHO',    19.5, false),
    ('AC', 1200401, 'RIO BRANCO',     19,   false),
    ('AM', 1302603, 'MANAUS',         20,   false),
    ('RR', 1400100, 'BOA VISTA',      20,   false),
    ('PA', 1501402, 'BELEM',          19,   false),
    ('AP', 1600303, 'MACAPA',         18,   false),
    ('TO', 1721000, 'PALMAS',         20,   false),
    ('MA', 2111300, 'SAO LUIS',       23,   false),
    ('PI', 2211001, 'TERESINA',       22.5, false),
    ('CE', 2304400, 'FORTALEZA',      20,   false),
    ('RN', 2408102, 'NATAL',          20,   false),
    ('PB', 2507507, 'JOAO PESSOA',    20,   false),
    ('PE', 2611606, 'RECIFE',         20.5, false),
    ('AL', 2704302, 'MACEIO',         19,   false),
    ('SE', 2800308, 'ARACAJU',        19,   false),
    ('BA', 2927408, 'SALVADOR',       20.5, false),
    ('MG', 3106200, 'BELO HORIZONTE', 18,   true),
    ('ES', 3205309, 'VITORIA',        17,   false),
    ('RJ', 3304557, 'RIO DE JANEIRO', 20,   true),
    ('SP', 3550308, 'SAO PAULO',      18,   true),
    ('PR', 4106902, 'CURITIBA',       19.5, true),
    ('SC', 4205407, 'FLORIANOPOLIS',  17,   true),
    ('RS', 4314902, 'PORTO ALEGRE',   17,   true),
    ('MS', 5002704, 'CAMPO GRANDE',   17,   false),
    ('MT', 5103403, 'CUIABA',         17,   false),
    ('GO', 5208707, 'GOIANIA',        19,   false),
    ('DF', 5300108, 'BRASILIA',       20,   false);

INSERT INTO cidades (codigo, nome, uf, ibge)
SELECT ibge_capital, capital, uf, ibge_capital FROM estado
ON CONFLICT DO NOTHING;

INSERT INTO sys_icmsinteruf (uforigem, ufdestino, aliquota)
SELECT o.uf, d.uf, CASE WHEN o.uf = d.uf THEN o.icms WHEN o.sul_sudeste AND NOT d.sul_sudeste THEN 7 ELSE 12 END
FROM estado o CROSS JOIN estado d
ON CONFLICT DO NOTHING;

-- The usual rates, then each state's under its IBGE number. Only for a shop that has none: they are its to change.
-- The interstate rates are as seen from the South and South-east until the store's own state is known.
INSERT INTO aliquota (codigo, valor, estado, interuf)
SELECT *
FROM (SELECT codigo, valor, '', 0
      FROM (VALUES (1, 18), (2, 12), (3, 7), (4, 4), (5, 25), (6, 17), (7, 19), (8, 20), (9, 0)) usual (codigo, valor)
      UNION ALL
      SELECT ibge_capital / 100000, icms, uf, CASE WHEN sul_sudeste THEN 12 ELSE 7 END FROM estado) taxa
WHERE NOT EXISTS (SELECT FROM aliquota);
SELECT usp_AcertaSequencia('aliquota');

DROP TABLE estado;

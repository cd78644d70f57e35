-- The states: IBGE number, standard ICMS rate, and whether goods sent from it to the other states bear 7% instead of 12%.
CREATE TEMPORARY TABLE estado (uf, ibge, icms, sul_sudeste) AS VALUES
    ('RO', 11, 19.5, false),
    ('AC', 12, 19,   false),
    ('AM', 13, 20,   false),
    ('RR', 14, 20,   false),
    ('PA', 15, 19,   false),
    ('AP', 16, 18,   false),
    ('TO', 17, 20,   false),
    ('MA', 21, 23,   false),
    ('PI', 22, 22.5, false),
    ('CE', 23, 20,   false),
    ('RN', 24, 20,   false),
    ('PB', 25, 20,   false),
    ('PE', 26, 20.5, false),
    ('AL', 27, 20.5, false),
    ('SE', 28, 19,   false),
    ('BA', 29, 20.5, false),
    ('MG', 31, 18,   true),
    ('ES', 32, 17,   false),
    ('RJ', 33, 20,   true),
    ('SP', 35, 18,   true),
    ('PR', 41, 19.5, true),
    ('SC', 42, 17,   true),
    ('RS', 43, 17,   true),
    ('MS', 50, 17,   false),
    ('MT', 51, 17,   false),
    ('GO', 52, 19,   false),
    ('DF', 53, 20,   false);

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
      SELECT ibge, icms, uf, CASE WHEN sul_sudeste THEN 12 ELSE 7 END FROM estado) taxa
WHERE NOT EXISTS (SELECT FROM aliquota);
SELECT usp_AcertaSequencia('aliquota');

DROP TABLE estado;

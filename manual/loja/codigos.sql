-- codigos.csv: mais códigos de produtos que já estão cadastrados. "codigo" é o do produto. Cada linha tem um destes, ou os dois:
-- "codigo_de_barras": um segundo código da peça ou, com "unidade" e "fator", o da embalagem, como CX e 12. A embalagem precisa do
--     bloco [embalagens] de ajustes.txt.
-- "referencia": a do fabricante, pela qual a peça também se acha, com o bloco [pecas].
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f codigos.sql pdv
\ir ler.sql
CREATE TEMPORARY TABLE outro (codigo integer, codigo_de_barras varchar(80), unidade varchar(6), fator text,
                              referencia varchar(15), duvida text) ON COMMIT DROP;
SELECT pg_temp.le('codigos.csv', 'outro');
UPDATE outro SET codigo_de_barras = translate(codigo_de_barras, ' =''', ''), unidade = upper(unidade);

SELECT pg_temp.recusa('codigos.csv', array_agg(concat_ws(' ', codigo, codigo_de_barras, referencia) || ': ' || motivo
                                               ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY lpad(codigo_de_barras, 14, '0')) AS vezes FROM outro) o, LATERAL (VALUES
    (duvida IS NULL,                                              duvida),
    (coalesce(codigo IN (SELECT e.codigo FROM estoque e), false), 'produto não cadastrado'),
    (codigo_de_barras ~ '^\d{7,14}$',                             'código de barras inválido'),
    (codigo_de_barras IS NULL OR vezes = 1 AND lpad(codigo_de_barras, 14, '0') NOT IN (SELECT lpad(ean, 14, '0') FROM estcod),
                                                                  'código de barras repetido'),
    (unidade IS NULL OR codigo_de_barras IS NOT NULL,             'falta o código de barras da embalagem'),
    (unidade IS NULL OR coalesce(pg_temp.quantia(fator), 0) > 0,  'fator da embalagem inválido'),
    (fator IS NULL OR unidade IS NOT NULL,                        'falta a unidade da embalagem, como CX')
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO estcod (codigo, ean, un, fator, obs)
SELECT codigo, codigo_de_barras, unidade, CASE WHEN unidade IS NULL THEN 1 ELSE pg_temp.quantia(fator) END,
       coalesce(left(unidade || ' ' || fator, 20), '')
FROM outro WHERE codigo_de_barras IS NOT NULL;
UPDATE estoque e SET codaux1 = referencia, codaux2 = regexp_replace(referencia, '\W', '', 'g')
FROM outro o WHERE o.codigo = e.codigo AND referencia IS NOT NULL;

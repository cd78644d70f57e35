-- produtos.csv.
-- "codigo": no caixa, "a4" é o produto 4 com acréscimo, e alguns Enters o vendem. Uma papelaria deixa livres 3, 4 e 5.
-- "unidade": o que está em KG é pesado no caixa, ou a etiqueta da balança é lida nele. O "codigo" é então o da etiqueta, e o
--     subgrupo tem "qntint" '0'. Um pacote é UN, pese quanto pesar. O que é UN se vende inteiro, diga o subgrupo o que disser: a
--     pizza vendida por metades é PZ, e a garrafa vendida por dose é GF. O pão vendido por peça também é UN; se a balança do
--     balcão o etiqueta, marque "Item de balança" no cadastro, ou o caixa não acha a etiqueta. Mangueira, cabo e tecido são MT.
--     Um serviço, como mão de obra, é SE. Não tem estoque, e F2 no cadastro não o mostra: o preço dele se muda em Consulta de
--     Estoque. Não vai em nenhuma nota deste programa: o papel dele é a NFS-e da prefeitura.
-- "ncm": sem ele, o produto não entra numa NFC-e. Um serviço não precisa dele. Tudo é nacional, até "Origem" mudar no cadastro.
-- "cest": da mercadoria com substituição tributária.
-- "icms": T tributado, F substituição, I isento, N não tributado. "aliquota": em %; em branco é a do estado.
-- "piscofins": um código da tabela "piscof", que já vem carregada. Os cinco últimos são com o contador.
-- "codigo_de_barras": o da peça. O da caixa fechada, um segundo código e as referências vão em codigos.csv.
UPDATE produto SET unidade = CASE WHEN unidade ~* '^(KG|KILO|QUILO)' THEN 'KG'
                                  WHEN unidade ~* '^SERV' THEN 'SE'
                                  WHEN unidade ~* '^UN' THEN 'UN'
                                  ELSE coalesce(upper(unidade), 'UN') END,
                   icms = upper(icms), aliquota = coalesce(aliquota, ''),
                   ncm = regexp_replace(pg_temp.so_codigo(ncm), '^\d{7}$', '0\&'), -- perdeu o zero da frente
                   cest = coalesce(regexp_replace(pg_temp.so_codigo(cest), '^\d{6}$', '0\&'), ''),
                   codigo_de_barras = CASE WHEN codigo_de_barras ~ '[1-9]' -- nem SEM GTIN, nem só zeros
                                           THEN upper(translate(codigo_de_barras, ' =''', '')) END;

-- O código de cada alíquota: a linha do estado ou, senão, a de nenhum estado.
CREATE TEMPORARY TABLE taxa ON COMMIT DROP AS
SELECT DISTINCT ON (texto) texto, a.codigo
FROM (SELECT DISTINCT aliquota FROM produto) usada (texto)
CROSS JOIN (SELECT c.uf FROM filiais f JOIN cidades c ON c.codigo = f.cidade ORDER BY f.codigo LIMIT 1) loja
JOIN aliquota a ON coalesce(a.estado, '') IN (loja.uf, '')
               AND CASE texto WHEN '' THEN a.valor > 0 ELSE a.valor = pg_temp.quantia(texto) END
ORDER BY texto, a.estado IS DISTINCT FROM loja.uf, a.codigo;

-- Um código de barras como o leitor o distingue: zeros na frente não mudam nada.
CREATE OR REPLACE FUNCTION pg_temp.lido(ean text) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN ean ~ '^\d{7,14}$' THEN lpad(ean, 14, '0') ELSE ean END
$$;

SELECT pg_temp.recusa('produtos.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas,
             count(*) OVER (PARTITION BY pg_temp.lido(codigo_de_barras)) AS vezes FROM produto) p, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                  'codigo está em branco'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                         'nome está em branco'),
    (codigo IS NULL OR linhas = 1,                                   'outra linha tem o mesmo codigo'),
    (codigo <= 999999,                                               'codigo tem mais de seis dígitos'),
    (codigo NOT IN (SELECT e.codigo FROM estoque e),                 'já há um produto com este codigo'),
    (length(unidade) <= 6,                                           'unidade passa de 6 letras: ' || unidade),
    (coalesce(subgrupo, 0) = 0 OR subgrupo IN (SELECT s.codigo FROM subgrupo s), 'não há o subgrupo ' || subgrupo),
    (coalesce(icms, '') ~ '^[TFIN]$',                                'icms não é T, F, I nem N'),
    (unidade !~ '^(KG|M(TS?|ETROS?|2|3)?)$' OR subgrupo NOT IN (SELECT s.codigo FROM subgrupo s WHERE s.qntint = '1'),
                                                                     'o subgrupo só se vende inteiro'),
    (aliquota IN (SELECT texto FROM taxa),                           'a tabela "aliquota" não tem ' || aliquota),
    (EXISTS (SELECT FROM piscof c WHERE c.codigo = piscofins),       'a tabela "piscof" não tem esta classe de piscofins'),
    (ncm ~ '^\d{8}$',                                                'ncm sem 8 dígitos: ' || ncm),
    (ncm <> '00000000' OR unidade = 'SE',                            'ncm 00000000 é só para serviços'),
    (cest ~ '^(\d{7})?$',                                            'cest sem 7 dígitos: ' || cest),
    (pg_temp.quantia(custo) IS NOT NULL,                             'custo deixa dúvida: ' || custo),
    (pg_temp.quantia(venda) IS NOT NULL,                             'venda deixa dúvida: ' || venda),
    (codigo_de_barras !~ '^F|[,.|]',                                 'não é código de barras: ' || codigo_de_barras
        || '. Uma referência do fabricante vai em codigos.csv'),
    -- Um brasileiro.
    (codigo_de_barras !~ '^0*(789|790)\d{9}'
     OR codigo_de_barras = pg_temp.gtin(regexp_replace(left(codigo_de_barras, -1), '\D', '', 'g')),
                                                                     'codigo_de_barras inválido: ' || codigo_de_barras),
    (codigo_de_barras IS NULL OR vezes = 1 AND pg_temp.lido(codigo_de_barras) NOT IN (SELECT pg_temp.lido(ean) FROM estcod),
                                                                     'outro produto tem o mesmo código de barras: ' || codigo_de_barras)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO estoque (codigo, nome, un, tipo, balanca, subgrupo, custo, venda, lucro, codncm, estgen, codcest, icms_sai,
                     aliquota, piscof)
SELECT p.codigo, nome, unidade, CASE unidade WHEN 'SE' THEN '09' ELSE '00' END,
       CASE unidade WHEN 'KG' THEN '1' ELSE '0' END, subgrupo, c, v,
       coalesce(round((v / nullif(c, 0) - 1) * 100, 4), 0), ncm, left(ncm, 2)::integer, cest, icms, t.codigo, piscofins
FROM produto p JOIN taxa t ON texto = aliquota, pg_temp.quantia(custo) c, pg_temp.quantia(venda) v;
INSERT INTO estcod (codigo, ean) SELECT codigo, codigo_de_barras FROM produto WHERE codigo_de_barras IS NOT NULL;
SELECT usp_AcertaSequencia('estoque');

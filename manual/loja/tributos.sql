-- Os códigos fiscais que o contador corrigiu, de um produtos.csv com "codigo", "ncm", "cest", "icms" e "piscofins", como
-- perguntas/codigos-fiscais.sql o escreve. Nomes, preços e custos ficam como estão.
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f tributos.sql pdv
\ir ler.sql
UPDATE produto SET icms = upper(icms), ncm = regexp_replace(pg_temp.so_codigo(ncm), '^\d{7}$', '0\&'),
                   cest = coalesce(regexp_replace(pg_temp.so_codigo(cest), '^\d{6}$', '0\&'), '');
SELECT pg_temp.recusa('produtos.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo),
                      '{codigo,ncm,cest,icms,piscofins}')
FROM produto, LATERAL (VALUES
    (duvida IS NULL,                                duvida),
    (codigo IN (SELECT e.codigo FROM estoque e),    'produto não cadastrado'),
    (ncm ~ '^\d{8}$',                               'ncm sem 8 dígitos'),
    (cest ~ '^(\d{7})?$',                           'cest sem 7 dígitos'),
    (icms ~ '^[TFIN]$',                             'icms não é T, F, I nem N'),
    (piscofins IN (SELECT c.codigo FROM piscof c),  'a tabela "piscof" não tem esta classe de piscofins')
) regra (cumprida, motivo)
WHERE cumprida IS NOT TRUE;
UPDATE estoque e SET codncm = p.ncm, estgen = left(p.ncm, 2)::integer, codcest = p.cest, icms_sai = p.icms,
                     piscof = p.piscofins
FROM produto p WHERE p.codigo = e.codigo;

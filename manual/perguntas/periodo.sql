-- Lido pelos outros arquivos: o período da pergunta, do dia :inicio até antes do dia :depois.
-- Só com "de" é aquele dia, e só com "ate" é o mês até ele. Sem datas é o mês passado, ou desde o dia que a pergunta
-- pôs em "desde" até hoje.
\ir hoje.sql
\if :{?de}
\else
    \set de ''
\endif
\if :{?ate}
\else
    \set ate ''
\endif
\if :{?desde}
\else
    \set desde ''
\endif
SELECT :'de' || ' ' || :'ate' ~ '^((ontem|hoje|\d+\D\d+\D\d+)? ?)*$' AS datas_claras \gset
\if :datas_claras
\else
    \warn 'Escreva uma data como 31/12/2026, ou ontem, ou hoje.'
\endif
SELECT inicio, fim + 1 AS depois, to_char(inicio, 'DD/MM/YYYY') || ' a ' || to_char(fim, 'DD/MM/YYYY') AS periodo
FROM (SELECT coalesce(d, CASE WHEN a IS NULL THEN desde END, date_trunc('month', coalesce(a, mes_passado))::date) AS inicio,
             coalesce(a, d, CASE WHEN desde IS NOT NULL THEN greatest(desde, hoje) END, mes_passado) AS fim
      FROM (SELECT replace(replace(nullif(:'de', ''), 'ontem', (hoje - 1)::text), 'hoje', hoje::text)::date AS d,
                   replace(replace(nullif(:'ate', ''), 'ontem', (hoje - 1)::text), 'hoje', hoje::text)::date AS a,
                   nullif(:'desde', '')::date AS desde, hoje, date_trunc('month', hoje)::date - 1 AS mes_passado
            FROM (SELECT :'hoje'::date AS hoje) h) dadas) dias \gset
\unset desde
\echo :periodo

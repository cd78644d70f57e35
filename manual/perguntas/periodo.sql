-- Lido pelos outros arquivos, depois de hoje.sql: o período da pergunta, do dia :inicio até antes do dia :depois.
-- Só com "de" é aquele dia, e só com "ate" é o mês até ele. Sem datas é o mês passado, ou desde o dia que a pergunta
-- pôs em "desde" até hoje.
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
CREATE OR REPLACE FUNCTION pg_temp.dia(texto text, hoje date) RETURNS date
LANGUAGE plpgsql AS $$
BEGIN
    RETURN CASE texto WHEN '' THEN NULL WHEN 'hoje' THEN hoje WHEN 'ontem' THEN hoje - 1 ELSE texto::date END;
EXCEPTION WHEN OTHERS THEN
    RAISE '"%" não é um dia. Escreva como 31/12/2026, ou ontem, ou hoje.', texto;
END
$$;
SELECT least(inicio, fim) AS inicio, greatest(inicio, fim) + 1 AS depois,
       to_char(least(inicio, fim), 'DD/MM/YYYY') || ' a ' || to_char(greatest(inicio, fim), 'DD/MM/YYYY') AS periodo
FROM (SELECT coalesce(de, CASE WHEN ate IS NULL THEN desde END, date_trunc('month', coalesce(ate, mes_passado))::date) AS inicio,
             coalesce(ate, de, CASE WHEN desde IS NOT NULL THEN greatest(desde, hoje) END, mes_passado) AS fim
      FROM (SELECT pg_temp.dia(:'de', :'hoje') AS de, pg_temp.dia(:'ate', :'hoje') AS ate, pg_temp.dia(:'desde', :'hoje') AS desde,
                   :'hoje'::date AS hoje, date_trunc('month', :'hoje'::date)::date - 1 AS mes_passado) dadas) dias \gset
\unset desde
\echo :periodo

-- function_estoque_auxiliar(store): estoque as one store sees it, with that store's estoque_aux values laid over it.
-- It must give exactly the columns of estoque, so its select list is taken from the two tables as they stand.
-- A plain STABLE SQL function is folded into the calling query, which therefore still uses the indexes of estoque.
DO $$
BEGIN
    EXECUTE format(
        'CREATE OR REPLACE FUNCTION function_estoque_auxiliar(p_filial integer) RETURNS SETOF estoque
         LANGUAGE sql STABLE AS %L',
        (SELECT format('SELECT %s FROM estoque e LEFT JOIN estoque_aux a ON a.codigo = e.codigo AND a.codfil = p_filial',
                       string_agg(format(CASE WHEN a.attname IS NULL THEN 'e.%I' ELSE 'coalesce(a.%1$I, e.%1$I)' END,
                                         e.attname), ', ' ORDER BY e.attnum))
         FROM pg_attribute e
         LEFT JOIN pg_attribute a ON a.attrelid = 'estoque_aux'::regclass AND a.attname = e.attname AND a.attname <> 'codigo'
         WHERE e.attrelid = 'estoque'::regclass AND e.attnum > 0 AND NOT e.attisdropped));
END
$$;

-- "O que vence até fevereiro?" São 60 dias, e o que já venceu. Para mais: -v dias=90.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 60
\endif
SELECT q.codfil AS loja, e.codigo, e.nome, l.nome AS lote, l.dtvalid AS vence, trim_scale(sum(q.qtl + q.qtd)) AS tem,
       (SELECT string_agg(DISTINCT f.nome || ', ' || c.refcia, '; ')
        FROM razaloja r
        JOIN compra c ON c.codigo = CASE WHEN r.info ~ '^\d{1,9}$' THEN r.info::integer END
        JOIN cliente f ON f.codigo = c.fornec
        WHERE r.codigo = e.codigo AND r.lote = l.codigo AND r.movto = 'CO') AS veio_de
FROM estqt q
JOIN estlote l ON l.codigo = q.lote
JOIN estoque e ON e.codigo = q.codprod
WHERE l.dtvalid <= :'hoje'::date + :'dias'::integer
GROUP BY q.codfil, e.codigo, l.codigo
HAVING sum(q.qtl + q.qtd) > 0
ORDER BY 1, l.dtvalid, e.nome;
\echo 'Só há produtos com lote. Os remédios que estão sem ele: cadastro.sql.'

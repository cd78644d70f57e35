-- "O vendedor está aqui: o que peço a ele?" Sem datas são as vendas de 30 dias.
\if :{?fornecedor}
\else
    \echo 'Diga qual: -v fornecedor=7'
    \quit
\endif
\ir hoje.sql
SELECT :'hoje'::date - 29 AS desde \gset
\ir periodo.sql
SELECT l.codigo AS loja, e.codigo, e.nome, round(e.custo, 2) AS custo,
       (SELECT trim_scale(coalesce(sum(q.qtl + q.qtd), 0)) FROM estqt q
        WHERE q.codprod = e.codigo AND q.codfil = l.codigo) AS tem,
       (SELECT trim_scale(coalesce(-sum(r.quant), 0)) FROM razaloja r
        WHERE r.codigo = e.codigo AND r.codfil = l.codigo AND left(r.movto, 2) IN ('VE', 'DV', 'PS')
          AND coalesce(r.ocorrido, r.data) >= :'inicio' AND coalesce(r.ocorrido, r.data) < :'depois') AS vendeu
FROM filiais l
CROSS JOIN estoque e
WHERE l.inativo <> '1' AND e.situacao = 'A'
  AND e.codigo IN (SELECT i.codprod FROM compra c JOIN icompra i ON i.codigo = c.codigo
                   WHERE c.fornec = :'fornecedor' AND c.posicao = 'F' AND c.dtentrada >= :'inicio'::date - 365)
ORDER BY 1, e.nome;
\echo 'O que foi usado na produção da casa conta como vendido.'
\echo 'Antes de uma época, como o Natal, dê os meses da última: setembro não sabe de fevereiro.'

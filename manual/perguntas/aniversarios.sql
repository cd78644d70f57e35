-- "Quem faz aniversário esta semana?" São os próximos 7 dias. Para mais: -v dias=30.
\ir hoje.sql
\if :{?dias}
\else
    \set dias 7
\endif
SELECT to_char(dia, 'DD/MM') AS aniversario, c.nome, c.fone1 AS telefone
FROM generate_series(:'hoje'::date, :'hoje'::date + :'dias'::integer, interval '1 day') dia
JOIN cliente c ON c.nascimento + make_interval(years => date_part('year', dia)::integer
                                                        - date_part('year', c.nascimento)::integer) = dia
WHERE c.tpcad = 'C'
ORDER BY dia, c.nome;
\echo 'Só há quem tem "Nascimento" no cadastro.'

-- Preços de venda novos, de um produtos.csv que só tem os produtos que mudam: "codigo" e "venda" bastam. Cada preço toma o lugar do
-- de hoje. Os preços por quantidade e o preço próprio de uma loja ficam.
--     psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -1 -f precos.sql pdv
\ir ler.sql
SELECT pg_temp.recusa('produtos.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo),
                      '{codigo,venda}')
FROM produto, LATERAL (VALUES
    (duvida IS NULL,                                                                duvida),
    (pg_temp.quantia(venda) IS NOT NULL,                                            'venda deixa dúvida: ' || venda),
    (pg_temp.quantia(venda) = 0 OR codigo IN (SELECT e.codigo FROM estoque e),      'produto não cadastrado')
) regra (cumprida, motivo)
WHERE cumprida IS NOT TRUE;
SELECT usp_AtuVendaEstoque(codigo, pg_temp.quantia(venda), 0, 1) FROM produto WHERE pg_temp.quantia(venda) > 0;

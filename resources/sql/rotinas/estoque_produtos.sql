-- The product with that code or, failing that, with that barcode, and its balances at a store.
CREATE OR REPLACE FUNCTION usp_PegaProduto(p_codigo integer, p_codbar text, p_codfil integer)
RETURNS TABLE (codigo integer, nome text, un text, ean text, quantl numeric, quantd numeric)
LANGUAGE sql STABLE AS $$
    SELECT e.codigo, e.nome, e.un, achado.ean, q.qtl, q.qtd
    FROM (SELECT p_codigo AS codigo, '' AS ean
          UNION ALL
          SELECT s.codigo, s.ean FROM estcod s WHERE s.ean = nullif(p_codbar, '')) achado
    JOIN estoque e ON e.codigo = achado.codigo,
    LATERAL (SELECT sum(qtl) AS qtl, sum(qtd) AS qtd FROM estqt WHERE codprod = e.codigo AND codfil = p_codfil) q
    ORDER BY achado.ean, e.situacao, e.codigo
    LIMIT 1
$$;

-- A price in a price table: the product's own there, else the standard one with the table's rate.
CREATE OR REPLACE FUNCTION preco_na_tabela(p_padrao numeric, p_proprio numeric, p_taxa numeric) RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN p_proprio > 0 THEN p_proprio
                WHEN p_taxa <> 0 THEN round(p_padrao + p_padrao * p_taxa / 100, 2)
                ELSE p_padrao END
$$;

-- A product's price in a price table, from a store's own standard price; store 0 takes the company's.
CREATE OR REPLACE FUNCTION usp_PegaPrecoTabProd(p_codprod integer, p_planove integer, p_codfil integer) RETURNS numeric
LANGUAGE sql STABLE AS $$
    SELECT preco_na_tabela(e.venda, p.venda, CASE e.descplano WHEN '1' THEN t.descacresi END)
    FROM function_estoque_auxiliar(p_codfil) e
    JOIN at_planove t ON t.codigo = p_planove
    LEFT JOIN at_preco p ON p.codprod = e.codigo AND p.planove = t.codigo
    WHERE e.codigo = p_codprod
$$;

-- Sets the sale price, keeping the previous one, and notes it on the item of the purchase being priced.
CREATE OR REPLACE FUNCTION usp_AtuVendaEstoque(p_codigo integer, p_venda numeric, p_precific integer, p_useratu integer)
RETURNS void
LANGUAGE sql AS $$
    UPDATE estoque SET ultvenda = venda, usrultvnd = p_useratu, dtultvnd = localtimestamp, venda = p_venda,
                       alterado = localtimestamp, useratu = p_useratu
    WHERE codigo = p_codigo AND venda <> p_venda;
    UPDATE icompra SET precific = p_venda WHERE codigo = p_precific AND codprod = p_codigo;
$$;

-- Sets the cost, keeping the previous one.
CREATE OR REPLACE FUNCTION usp_AtuCustoEstoque(p_codigo integer, p_custo numeric, p_useratu integer) RETURNS void
LANGUAGE sql AS $$
    UPDATE estoque SET custoant = custo, custo = p_custo, alterado = localtimestamp, useratu = p_useratu
    WHERE codigo = p_codigo
$$;

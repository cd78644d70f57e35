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

-- How many units a package holds, by the factor stored: without one, or with 0, it is the unit itself. Folded into the
-- query that calls it, as `FatorDaEmbalagem` is what the program asks.
CREATE OR REPLACE FUNCTION fator_da_embalagem(p_fator numeric) RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT coalesce(nullif(p_fator, 0), 1)
$$;

-- What a unit costs, as every list of the server works it out. The tills do the same from their own tables, in
-- stock/PrecoDeVenda.cpp. Plain expressions, which are folded into the query that calls them.

-- A promotion's price while it runs; null before, afterwards and without one.
CREATE OR REPLACE FUNCTION promocao_em_curso(p_preco numeric, p_inicio timestamp, p_fim timestamp, p_agora timestamp)
RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN p_preco > 0 AND p_agora BETWEEN p_inicio AND p_fim THEN p_preco END
$$;

-- A running promotion, else the product's own price in the price table, else the standard price with the table's rate.
CREATE OR REPLACE FUNCTION preco_em_vigor(p_padrao numeric, p_promocao numeric, p_proprio numeric, p_taxa numeric)
RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN p_promocao > 0 THEN p_promocao
                WHEN p_proprio > 0 THEN p_proprio
                WHEN p_taxa <> 0 THEN round(p_padrao * (100 + p_taxa) / 100, 2)
                ELSE p_padrao END
$$;

-- What a unit costs once a price by quantity applies: less its percentage or, without one, its own price if lower.
CREATE OR REPLACE FUNCTION preco_por_quantidade(p_unitario numeric, p_valor numeric, p_percdesc numeric)
RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT least(p_unitario, nullif(CASE WHEN p_percdesc <> 0 THEN round(p_unitario * (100 - p_percdesc) / 100, 2)
                                         ELSE p_valor END, 0))
$$;

-- What the tills may charge: the shop's own promotions (`planove` 0) and, where a product has none running, those of the
-- plans at sight that are no price table. Of a product's running ones, the first in `ordem` holds.
CREATE OR REPLACE VIEW promocoes_do_caixa AS
SELECT codprod, codfil, promocv, data1, data2, coalesce(cod_atpreco, 0) AS planove,
       row_number() OVER (PARTITION BY codprod
                          ORDER BY coalesce(cod_atpreco, 0) <> 0, dtlancto DESC NULLS LAST, promocv) AS ordem
FROM ipromoc
WHERE coalesce(cod_atpreco, 0) = 0
   OR cod_atpreco IN (SELECT codigo FROM at_planove WHERE modalidade = 'V' AND tabpreco <> '1');

-- Of a product's running promotions, the one that a store's tills charge. Store 0 stands for all of them. Under a plan,
-- which has promotions of its own, only the shop's apply.
DROP FUNCTION IF EXISTS promocao_da_loja(integer, integer, timestamp);
CREATE OR REPLACE FUNCTION promocao_da_loja(p_produto integer, p_codfil integer, p_agora timestamp,
                                            p_plano integer DEFAULT 0)
RETURNS TABLE (promocv numeric, data1 timestamp, data2 timestamp)
LANGUAGE sql STABLE AS $$
    SELECT promocv, data1, data2 FROM promocoes_do_caixa
    WHERE codprod = p_produto AND p_codfil IN (0, codfil) AND 0 IN (p_plano, planove)
      AND promocao_em_curso(promocv, data1, data2, p_agora) IS NOT NULL
    ORDER BY ordem
    LIMIT 1
$$;

DROP FUNCTION IF EXISTS usp_PegaPrecoTabProd(integer, integer, integer), preco_na_tabela(numeric, numeric, numeric);

-- The approximate taxes on goods, in percent, by where they come from. Folded into the query that calls it.
CREATE OR REPLACE FUNCTION aliquota_aproximada(n ibpt_ncm, p_origem text) RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN p_origem IN ('1', '2', '6', '7') THEN n.aliqimp ELSE n.aliqnac END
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

-- What the SPED files read of the sales.

-- The sales behind the trial NFC-e that a store's tax files leave out, and those whose number production used again.
CREATE OR REPLACE FUNCTION usp_VendasDeEnsaio(p_filial integer) RETURNS TABLE (codvnd integer)
LANGUAGE sql STABLE AS $$
    SELECT e.codvnd
    FROM eventos_nfce e
    WHERE e.codfil = p_filial AND e.ambiente = 'H'
      AND ((SELECT usp_LojaEmProducao(p_filial))
           OR EXISTS (SELECT FROM eventos_nfce p
                      WHERE p.codfil = p_filial AND p.ambiente = 'P' AND p.serie = e.serie AND p.numero = e.numero))
$$;

-- A store's NFC-e of a period, less the trial ones: V valid, by the authority's date; C cancelled and I voided, by their
-- sale's. OFFSET 0 keeps each sale a lookup by its key: the planner would read those of all the years.
DROP FUNCTION IF EXISTS usp_Sped_RegC100Nfce;
CREATE OR REPLACE FUNCTION usp_Sped_RegC100Nfce(p_filial integer, p_inicio timestamp, p_fim timestamp)
RETURNS TABLE (serie integer, numero integer, codvnd integer, registro text, chave text)
LANGUAGE sql STABLE AS $$
    SELECT n.nfce_ser, n.nfce_num, v.codigo, n.nfe_sit, n.nfce_chv
    FROM (SELECT codvnd FROM eventos_nfce WHERE datahora BETWEEN p_inicio AND p_fim
          UNION
          SELECT codigo FROM venda WHERE data BETWEEN p_inicio AND p_fim
          EXCEPT
          SELECT codvnd FROM usp_VendasDeEnsaio(p_filial)) candidata,
    LATERAL (SELECT codigo FROM venda WHERE codigo = candidata.codvnd AND codfil = p_filial OFFSET 0) v,
    LATERAL usp_Escrit_Nfce(v.codigo) n
    WHERE n.nfe_sit <> '' AND n.datahora BETWEEN p_inicio AND p_fim
$$;

-- A coupon's standing items, each with its share of the sale's discount or surcharge. As on the printer, each item in
-- turn takes its share, in cents, of what is left, so that they add up to the sale and to the reduction's totalisers.
-- An item without its own PIS/COFINS is from before that was stored, or before its product had a class, and has its
-- product's.
DROP FUNCTION IF EXISTS usp_r460;
CREATE OR REPLACE FUNCTION usp_r460(p_venda integer)
RETURNS TABLE (seq integer, aliquota text, codprod integer, quant numeric, un text, vl_item numeric, cst_piscof text,
               naturezapis text, aliqpis numeric, aliqcof numeric, gravado boolean)
LANGUAGE plpgsql STABLE AS $$
DECLARE
    v_por_ratear numeric := (SELECT descacres FROM venda WHERE codigo = p_venda);
    v_restante   numeric; -- this item and those after it
    v_parte      numeric;
BEGIN
    FOR seq, aliquota, codprod, quant, un, vl_item, cst_piscof, naturezapis, aliqpis, aliqcof, gravado, v_restante IN
        SELECT i.seq, i.aliquota, i.codprod, i.quant, coalesce(nullif(trim(i.unidade), ''), p.un), i.subtotal,
               coalesce(d.cst, p.cstpis),
               CASE WHEN d.cst <> p.cstpis THEN '999' ELSE p.naturezapis END,
               coalesce(d.aliqpis, p.aliqpis), coalesce(d.aliqcofins, p.aliqcofins), i.cst_piscofins IS NOT NULL,
               sum(i.subtotal) OVER (ORDER BY i.seq DESC)
        FROM venda v
        JOIN vendai i ON i.nvenda = v.codigo AND i.seq > 0 AND i.aliquota <> 'CANC'
        LEFT JOIN LATERAL usp_Escrit_Produto(i.codprod, v.codfil, false) p ON true
        LEFT JOIN LATERAL piscofins_da_linha(i) d ON true
        WHERE v.codigo = p_venda
        ORDER BY i.seq
    LOOP
        v_parte := coalesce(round(v_por_ratear * vl_item / nullif(v_restante, 0), 2), 0);
        v_por_ratear := v_por_ratear - v_parte;
        vl_item := vl_item + v_parte;
        RETURN NEXT;
    END LOOP;
END
$$;

-- A customer's orders that are still to be paid, as far as can be told: the open ones and those that were billed in the
-- last 30 days without a receivable. A shop that closes none of its cash orders would else see all that it ever billed.
-- What the unidentified consumer (999999) took with him is nobody's debt.
CREATE OR REPLACE FUNCTION pedidos_por_pagar(p_resp integer, p_hoje date)
RETURNS TABLE (codigo integer, valor numeric)
LANGUAGE sql STABLE AS $$
    SELECT v.codigo, v.valor
    FROM venda v
    JOIN at_pedido p ON p.codigo = v.codigo
    WHERE v.resp = p_resp AND v.flagvnd = 'PE'
      AND (p.posicao = 'A'
           OR p.posicao = 'V' AND p.dtstatus >= p_hoje - 30 AND p.tipo IS DISTINCT FROM 'B' AND v.valor > p.entrada
              AND p_resp <> 999999
              AND NOT EXISTS (SELECT FROM receber r WHERE r.processo = v.codigo AND titulo_de_venda(r)))
$$;

-- Their value and number.
DROP FUNCTION IF EXISTS usp_At_NPedidoAbResp(integer);
CREATE OR REPLACE FUNCTION usp_At_NPedidoAbResp(p_resp integer, p_hoje date DEFAULT current_date)
RETURNS TABLE (nvalor numeric, nreg integer)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(sum(valor), 0), count(*)::integer FROM pedidos_por_pagar(p_resp, p_hoje)
$$;

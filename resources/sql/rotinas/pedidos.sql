-- The value and the number of a customer's open orders.
CREATE OR REPLACE FUNCTION usp_At_NPedidoAbResp(p_resp integer) RETURNS TABLE (nvalor numeric, nreg integer)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(sum(v.valor), 0), count(*)::integer
    FROM venda v
    JOIN at_pedido p ON p.codigo = v.codigo
    WHERE v.resp = p_resp AND v.flagvnd = 'PE' AND p.posicao = 'A'
$$;

-- The invoice that stands for a sale, an order or a movement (`fc_nfref.tipo`): the highest numbered, of several. One
-- that was cancelled or rejected does not. "+ 0" keeps the planner from walking all invoices by number to find it.
CREATE OR REPLACE FUNCTION usp_NfVinculada(p_codigo integer, p_tipo text DEFAULT 'V') RETURNS SETOF fc_nf
LANGUAGE sql STABLE AS $$
    SELECT n.*
    FROM fc_nfref r
    JOIN fc_nf n ON n.codigo = r.codnf AND n.posicao = 'F'
    WHERE r.codvnd = p_codigo AND r.tipo = p_tipo
    ORDER BY n.numero + 0 DESC, n.codigo DESC
    LIMIT 1
$$;

-- How many units each of an invoice's line holds, from its `fatorean`, `codprod` and `eannf`. One from before that was
-- stored has what its own product's barcode says. Folded into the query that calls it; given the whole row, that query
-- would carry it through its sorts.
CREATE OR REPLACE FUNCTION fator_do_item(p_fator numeric, p_produto integer, p_ean text) RETURNS TABLE (fator numeric)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(nullif(p_fator, 0), (SELECT max(nullif(s.fator, 0)) FROM estcod s
                                         WHERE s.codigo = p_produto AND s.ean = nullif(p_ean, '')), 1)
$$;

-- What an invoice keeps of each answer while it is being sent.
CREATE OR REPLACE FUNCTION usp_AtuNf_Chave(p_codigo integer, p_chave text) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_key = p_chave WHERE codigo = p_codigo
$$;

CREATE OR REPLACE FUNCTION usp_AtuNf_Lote(p_codigo integer, p_lote bigint) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_lot = p_lote WHERE codigo = p_codigo
$$;

CREATE OR REPLACE FUNCTION usp_AtuNf_Recibo(p_codigo integer, p_recibo text) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_rec = p_recibo WHERE codigo = p_codigo
$$;

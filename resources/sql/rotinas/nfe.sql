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

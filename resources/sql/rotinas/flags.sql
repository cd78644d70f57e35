-- The value of a flag; empty when it was never written.
CREATE OR REPLACE FUNCTION usp_rflagdb(p_nome text, OUT valor text)
LANGUAGE sql STABLE AS $$
    SELECT coalesce((SELECT f.valor FROM flagdb f WHERE f.nome = upper(trim(p_nome))), '')
$$;

CREATE OR REPLACE FUNCTION usp_wflagdb(p_nome text, p_valor text) RETURNS void
LANGUAGE sql AS $$
    INSERT INTO flagdb (nome, valor) VALUES (upper(trim(p_nome)), coalesce(p_valor, ''))
    ON CONFLICT (nome) DO UPDATE SET valor = excluded.valor
$$;

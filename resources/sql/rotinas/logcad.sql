-- Logs the creation of a registry record, or one changed field with its old and new text.
CREATE OR REPLACE FUNCTION usp_IncluiLogCad(p_tabela text, p_campo text, p_pk integer, p_anterior text, p_atual text,
                                            p_usuario integer) RETURNS void
LANGUAGE sql AS $$
    INSERT INTO logcad (tabela, campo, pk, vant, vatu, coduser)
    VALUES (upper(trim(p_tabela)), p_campo, p_pk, p_anterior, p_atual, p_usuario)
$$;

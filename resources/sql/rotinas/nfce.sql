-- Keeps one eventos_nfce row a sale: the latest outcome of its NFC-e. Without a sale, one row a number.
CREATE OR REPLACE FUNCTION usp_IncEvento_Nfce(p_ambiente text, p_chave text, p_datahora timestamp, p_nprot text,
                                              p_cstat text, p_xmotivo text, p_numero integer, p_serie integer,
                                              p_registro text, p_coduser integer, p_codvenda integer)
RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    v_codfil integer;
BEGIN
    SELECT codfil INTO v_codfil FROM venda WHERE codigo = p_codvenda FOR NO KEY UPDATE;

    -- The till that kept a note in contingency does not learn that another machine sent it.
    IF p_cstat = '000' AND EXISTS (SELECT FROM eventos_nfce
                                   WHERE codvnd = p_codvenda AND numero = p_numero AND serie = p_serie
                                     AND (fisco_ClasseDoCStat(cstat) = 'V' OR registro IN ('C', 'I'))) THEN
        RETURN;
    END IF;

    DELETE FROM eventos_nfce WHERE codvnd = p_codvenda AND (p_codvenda > 0 OR (numero = p_numero AND serie = p_serie));
    INSERT INTO eventos_nfce (codvnd, codfil, ambiente, chave, numero, serie, datahora, nprot, cstat, xmotivo, registro,
                              coduser)
    VALUES (p_codvenda, coalesce(v_codfil, 0), p_ambiente, p_chave, p_numero, p_serie, p_datahora, p_nprot, p_cstat,
            p_xmotivo, p_registro, p_coduser);
    UPDATE venda SET nfce_chv = p_chave WHERE codigo = p_codvenda AND p_chave <> '' AND nfce_chv IS DISTINCT FROM p_chave;
END
$$;

-- Before release 4 a count did not stand against what was posted later of goods that it had seen, so such a posting
-- changed the balance on its own day. Those rows go on counting from then.
DO $$
BEGIN
    IF usp_rflagdb('VERSAO') = '3' THEN
        UPDATE razaloja r SET ocorrido = NULL
        WHERE r.ocorrido IS NOT NULL
          AND usp_PrimeiraContagem(r.codigo, r.codfil, r.tipo,
                                   (SELECT d.locdep FROM razalocdep d WHERE d.chavepri = r.chavepri),
                                   r.ocorrido, r.data) IS NOT NULL;
    END IF;
END
$$;

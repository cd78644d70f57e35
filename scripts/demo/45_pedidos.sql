-- Two quotes of the restaurant, one of them expired, and two store credits to close its orders with.
INSERT INTO at_orcped (codigo, emissao, dtvalid, tipo, resp, funario, planove, total, useratu, codfil) VALUES
    (1, localtimestamp, current_date + 365, 'F', 4, 1, 3, 400, 1, 1),
    (2, localtimestamp - interval '30 days', current_date - 1, 'F', 4, 1, 3, 90, 1, 1);
INSERT INTO at_orcpedi (codigo, seq, codprod, quant, unitario) VALUES (1, 1, 1, 20, 10), (1, 2, 2, 10, 20), (2, 1, 3, 3, 30);

SELECT usp_NovoCreditoCliente(usp_PegaNumero('CREDITO'), '', 'Bonificação comercial', 4, 60, 1, 1) FROM generate_series(1, 2);

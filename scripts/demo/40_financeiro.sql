-- Finance: a customer with late, due, paid and cancelled instalments, bills to pay, and today's file of the management ledger.
INSERT INTO gr_arq (codigo, diario, cntfixo, obs, coduser, codfil)
VALUES (usp_PegaNumero('GR_ARQ'), current_date, '1.01.01.00.00', 'MOVIMENTO DO DIA', 1, 1);

INSERT INTO pagar (codigo, docto, parcela, resp, emissao, vencto, valor, valorab, portador, grconta, grcentrocusto,
                   useratu, codfil)
SELECT usp_PegaNumero('PAGAR'), 'NF-004410', n, 7, current_date - 30, current_date + 30 * (n - 1), 640, 640, 4, 5, 1, 1, 1
FROM generate_series(1, 3) n;

DO $$
DECLARE
    helena   integer := usp_PegaNumero('CLIENTE');
    operacao integer := usp_PegaNumero('RECOP');
BEGIN
    INSERT INTO cliente (codigo, tpcad, nome, cpfcgc, endereco, numero, bairro, municipio, cep, fone1, segto, posicao,
                         limite, renda, emprego, at_funario, codfil)
    VALUES (helena, 'C', 'HELENA MARTINS PRADO', '789.012.365-59', 'RUA DAS CAMELIAS', 58, 'SANTANA', 3550308,
            '02.012-000', '1130001012', 1, 'L', 1000, 4200, 'PROFESSORA', 2, 1);

    INSERT INTO receber (codigo, docto, parcela, resp, posicao, emissao, vencto, valor, valorab, portador, grconta,
                         grcentrocusto, vendor, useratu, codsup, codfil)
    SELECT usp_PegaNumero('RECEBER'), docto, parcela, helena, posicao, current_date - 70, current_date + dias, valor,
           CASE posicao WHEN 'PG' THEN 0 ELSE valor END, 1, 6, 1, 2, 1, CASE posicao WHEN 'CA' THEN 1 ELSE 0 END, 1
    FROM (VALUES ('CR-000501', 1, 'PG', -40, 100), ('CR-000501', 2, 'AB', -10, 100),
                 ('CR-000502', 1, 'AB', 0, 50), ('CR-000503', 1, 'CA', -5, 50))
         AS t (docto, parcela, posicao, dias, valor);

    INSERT INTO recop (codigo, data, localop, resp, coduser, codfil, dtstatus)
    VALUES (operacao, current_date - 41, 'P', helena, 1, 1, current_date - 41);
    INSERT INTO recebido (codigo, codop, valor, dtquitado, useratu, codfil, dtstatus)
    SELECT codigo, operacao, valor, current_date - 41, 1, 1, current_date - 41
    FROM receber WHERE resp = helena AND posicao = 'PG';
    INSERT INTO motivos (tabela, codvinculo, motivo)
    SELECT 'RECEBER', codigo, 'LANCADO EM DUPLICIDADE' FROM receber WHERE resp = helena AND posicao = 'CA';
END
$$;

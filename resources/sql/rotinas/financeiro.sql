-- Whether `processo` is the sale or the order that created the receivable. Settlements are numbered apart, and create
-- receivables too: by the number alone, a sale would be charged with another's debt.
CREATE OR REPLACE FUNCTION titulo_de_venda(r receber) RETURNS boolean
LANGUAGE sql IMMUTABLE AS $$
    SELECT r.fprocesso IS DISTINCT FROM 'F'
$$;

-- Whether a cheque (CH) or a card (CT) pays the receivable, or the customer owes it on account (CC). See
-- `EspecieDoTitulo`.
CREATE OR REPLACE FUNCTION especie_do_titulo(r receber) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE left(r.docto, 2) WHEN 'CH' THEN 'CH' WHEN 'CT' THEN 'CT' ELSE 'CC' END
$$;

-- A customer's debt, limit and position. The segment's days of grace, when it has any, replace the tolerance.
CREATE OR REPLACE FUNCTION usp_ChecaCreditoCliente(p_resp integer, p_carencia integer, p_hoje date DEFAULT current_date)
RETURNS TABLE (vencido numeric, aberto numeric, limite numeric, chdevoluc numeric, posicao text)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(sum(r.valorab) FILTER (WHERE r.vencto + coalesce(nullif(t.carenciadt, 0), p_carencia) < p_hoje), 0),
           coalesce(sum(r.valorab), 0),
           coalesce(max(c.limite), 0),
           coalesce(sum(r.valor) FILTER (WHERE ch.devoluc = 'S'), 0),
           max(c.posicao)
    FROM cliente c
    LEFT JOIN clisegto t ON t.codigo = c.segto
    LEFT JOIN receber r ON r.resp = c.codigo AND r.posicao = 'AB'
    LEFT JOIN chrec ch ON ch.codreceber = r.codigo
    WHERE c.codigo = p_resp
$$;

CREATE OR REPLACE FUNCTION usp_NovoCreditoCliente(p_codigo integer, p_processo text, p_refcia text, p_resp integer,
                                                  p_valor numeric, p_coduser integer, p_codfil integer) RETURNS void
LANGUAGE sql AS $$
    INSERT INTO credito (codigo, processo, refcia, resp, posicao, valor, valorab, coduser, codfil)
    VALUES (p_codigo, p_processo, p_refcia, p_resp, 'AB', p_valor, p_valor, p_coduser, p_codfil)
$$;

-- Uses part of a store credit.
CREATE OR REPLACE FUNCTION usp_QuitaCreditoCliente(p_codigo integer, p_operacao text, p_valor numeric,
                                                   p_coduser integer) RETURNS void
LANGUAGE sql AS $$
    UPDATE credito
    SET valorab = valorab - p_valor, posicao = CASE WHEN valorab > p_valor THEN 'AB' ELSE 'PG' END
    WHERE codigo = p_codigo;
    INSERT INTO creditopg (codigo, operacao, valor, coduser, posicao) VALUES (p_codigo, p_operacao, p_valor, p_coduser, 'F');
$$;

-- Whether two cheques are drawn on one account, typed with or without its leading zeros.
CREATE OR REPLACE FUNCTION usp_MesmaContaDeCheque(p_agencia text, p_conta text, p_outraagencia text, p_outraconta text)
RETURNS boolean LANGUAGE sql IMMUTABLE AS $$
    SELECT ltrim(p_agencia, '0') = ltrim(p_outraagencia, '0') AND ltrim(p_conta, '0') = ltrim(p_outraconta, '0')
$$;

-- The receivables of one cheque. An agency is a number: zeros on its left do not count.
CREATE OR REPLACE FUNCTION usp_ListaCheque(p_docto text, p_banco integer, p_agencia text, p_conta text)
RETURNS TABLE (codigo integer, docto text, resp integer, posicao text, emissao timestamp, vencto date, valor numeric,
               cpfcgc text, devoluc text, nome text)
LANGUAGE sql STABLE AS $$
    SELECT r.codigo, r.docto, r.resp, r.posicao, r.emissao, r.vencto, r.valor, ch.cpfcgc, ch.devoluc, c.nome
    FROM receber r
    JOIN chrec ch ON ch.codreceber = r.codigo
    LEFT JOIN cliente c ON c.codigo = r.resp
    WHERE r.docto = p_docto AND ch.banco = p_banco
      AND usp_MesmaContaDeCheque(ch.agencia, ch.conta, p_agencia, p_conta)
    ORDER BY r.codigo
$$;

-- The returned cheques of a CPF or CNPJ, however either was punctuated.
CREATE OR REPLACE FUNCTION usp_ListaChequeDevolvidoCpfCgc(p_cpfcgc text) RETURNS SETOF chrec
LANGUAGE sql STABLE AS $$
    SELECT * FROM chrec
    WHERE regexp_replace(cpfcgc, '\D', '', 'g') = regexp_replace(p_cpfcgc, '\D', '', 'g') AND devoluc = 'S'
    ORDER BY codreceber
$$;

-- The value of a document's instalment among the receivables (table 'R') or the payables; null when there is none.
CREATE OR REPLACE FUNCTION usp_FinancAchaDocto(p_tabela text, p_docto text, p_parcela integer, p_resp integer,
                                               p_posicao text) RETURNS numeric
LANGUAGE sql STABLE AS $$
    SELECT sum(valor)
    FROM (SELECT docto, parcela, resp, posicao, valor FROM receber WHERE p_tabela = 'R'
          UNION ALL
          SELECT docto, parcela, resp, posicao, valor FROM pagar WHERE p_tabela <> 'R') AS f
    WHERE docto = p_docto AND parcela = p_parcela AND resp = p_resp AND posicao = p_posicao
$$;

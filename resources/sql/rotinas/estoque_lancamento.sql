-- Locks the products, and all that may move with them, in code order. Transactions that all begin here cannot
-- deadlock over stock, whatever the order of their postings.
CREATE OR REPLACE FUNCTION usp_TravaProdutos(p_produtos integer[]) RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    materias integer[] := ARRAY(SELECT codmat FROM prodcad WHERE codigo = ANY (p_produtos));
    todos    integer[] := p_produtos || materias;
BEGIN
    IF cardinality(materias) > 0 THEN
        todos := todos || ARRAY(SELECT codprod FROM embalagem);
    END IF;
    todos := todos || ARRAY(SELECT codprod FROM itp WHERE codigo = ANY (todos));
    PERFORM FROM estoque WHERE codigo = ANY (todos) ORDER BY codigo FOR NO KEY UPDATE;
END
$$;

-- Writes one ledger row, moves the balances and answers the row's key. The row's saldo is that of its own place, lot,
-- size and colour. The product stays locked until the transaction ends, so ledger keys follow the running balance.
CREATE OR REPLACE FUNCTION usp_AtuEstoque(p_codigo integer, p_data timestamp, p_movto text, p_docto text,
                                          p_quant numeric, p_unitario numeric, p_descacres numeric, p_tipo text,
                                          p_coduser integer, p_codfil integer, p_info text, p_estloc integer,
                                          p_lote integer, p_grade integer, p_cor integer,
                                          p_custo_da_filial boolean) RETURNS bigint
LANGUAGE plpgsql AS $$
DECLARE
    sem_saldo boolean;
    v_custo   numeric;
    v_saldo   numeric := 0;
    chave     bigint;
BEGIN
    SELECT tipo IN ('07', '08', '09'), custo INTO sem_saldo, v_custo
    FROM estoque WHERE codigo = p_codigo FOR NO KEY UPDATE;
    IF p_custo_da_filial THEN
        v_custo := coalesce((SELECT custo FROM estoque_aux WHERE codigo = p_codigo AND codfil = p_codfil), v_custo);
    END IF;

    IF sem_saldo THEN
        WITH retirado AS (DELETE FROM estqt WHERE codprod = p_codigo RETURNING *)
        INSERT INTO estqt AS q (codprod, codfil, lote, grade, cor, qtl, qtd, dt, ativo)
        SELECT -codprod, codfil, lote, grade, cor, qtl, qtd, dt, ativo FROM retirado
        ON CONFLICT (codprod, codfil, lote, grade, cor)
        DO UPDATE SET qtl = q.qtl + excluded.qtl, qtd = q.qtd + excluded.qtd;
    ELSE
        INSERT INTO estqt AS q (codprod, codfil, lote, grade, cor, qtl, qtd, dt)
        VALUES (p_codigo, p_codfil, p_lote, p_grade, p_cor, CASE p_tipo WHEN 'D' THEN 0 ELSE p_quant END,
                CASE p_tipo WHEN 'D' THEN p_quant ELSE 0 END, p_data)
        ON CONFLICT (codprod, codfil, lote, grade, cor)
        DO UPDATE SET qtl = q.qtl + excluded.qtl, qtd = q.qtd + excluded.qtd, dt = greatest(q.dt, excluded.dt)
        RETURNING CASE p_tipo WHEN 'D' THEN q.qtd ELSE q.qtl END INTO v_saldo;
    END IF;

    INSERT INTO razaloja (codigo, codfil, data, tipo, movto, processo, quant, saldo, unitario, descacres, custo, info,
                          lote, grade, cor, coduser)
    VALUES (p_codigo, p_codfil, date_trunc('second', p_data), p_tipo, p_movto, p_docto, p_quant, v_saldo, p_unitario,
            p_descacres, coalesce(v_custo, 0), left(p_info, 12), p_lote, p_grade, p_cor, p_coduser)
    RETURNING chavepri INTO chave;

    IF p_estloc > 0 THEN
        IF sem_saldo IS NOT TRUE THEN
            INSERT INTO estlocqt AS l (codprod, codfil, codloc, quantd) VALUES (p_codigo, p_codfil, p_estloc, p_quant)
            ON CONFLICT (codprod, codfil, codloc) DO UPDATE SET quantd = l.quantd + excluded.quantd
            RETURNING l.quantd INTO v_saldo;
        END IF;
        INSERT INTO razalocdep (chavepri, locdep, saldo) VALUES (chave, p_estloc, v_saldo);
    END IF;

    IF p_movto = 'VE' THEN
        UPDATE estoque SET dtultve = p_data WHERE codigo = p_codigo;
        UPDATE estoque_aux SET dtultve = p_data WHERE codigo = p_codigo AND codfil = p_codfil;
    ELSIF p_movto = 'CO' THEN
        UPDATE estoque SET dtultco = p_data WHERE codigo = p_codigo;
        UPDATE estoque_aux SET dtultco = p_data WHERE codigo = p_codigo AND codfil = p_codfil;
    END IF;
    RETURN chave;
END
$$;

-- The stock at a moment, of one store or of all (0): a row for each product, size, colour, lot and place, in that
-- order. With p_agruptipo 1 the deposit is added to the store.
-- It is today's balance less what moved since, so balances that were loaded without a ledger count too. Goods that
-- moved on another day than their posting count from that day, unless their place was counted in between: the count
-- saw them as they were.
-- The cost is the one that the product's last movement until then recorded, and else today's. A purchase gives the
-- cost that it left the product.
CREATE OR REPLACE FUNCTION usp_Inventario(p_dt timestamp, p_codfil integer, p_agruptipo integer)
RETURNS TABLE (codigo integer, situacao text, un text, data timestamp, qt numeric, ct numeric, tipo text,
               grade integer, cor integer, lote integer)
LANGUAGE sql STABLE AS $$
    WITH razao AS MATERIALIZED (
        SELECT r.chavepri, r.codigo, r.movto, r.info, r.tipo, r.quant, r.custo, r.grade, r.cor, r.lote,
               CASE WHEN r.ocorrido IS NULL OR (r.ocorrido <= p_dt) = (r.data <= p_dt) THEN r.data
                    WHEN EXISTS (SELECT FROM razaloja b
                                 WHERE b.codigo = r.codigo AND b.codfil = r.codfil AND b.movto = 'BL' AND b.tipo = r.tipo
                                   AND b.data BETWEEN least(r.ocorrido, r.data) AND greatest(r.ocorrido, r.data))
                      THEN r.data
                    ELSE r.ocorrido END AS data
        FROM razaloja r WHERE p_codfil IN (0, r.codfil)
    ), parcela (codigo, grade, cor, lote, tipo, qt, data) AS (
        SELECT q.codprod, q.grade, q.cor, q.lote, lugar.tipo, lugar.qt, NULL::timestamp
        FROM estqt q, LATERAL (VALUES ('L', q.qtl), ('D', q.qtd)) lugar (tipo, qt)
        WHERE p_codfil IN (0, q.codfil) AND (lugar.tipo = 'L' OR lugar.qt <> 0)
        UNION ALL
        SELECT r.codigo, coalesce(r.grade, 0), coalesce(r.cor, 0), coalesce(r.lote, 0), r.tipo,
               CASE WHEN r.data > p_dt THEN -r.quant ELSE 0 END, CASE WHEN r.data <= p_dt THEN r.data END
        FROM razao r
    ), saldo AS (
        SELECT p.codigo, p.grade, p.cor, p.lote, CASE p_agruptipo WHEN 1 THEN 'L' ELSE p.tipo END AS tipo,
               sum(p.qt) AS qt, max(p.data) AS data
        FROM parcela p
        GROUP BY 1, 2, 3, 4, 5
    ), ultimo AS (
        SELECT DISTINCT ON (r.codigo) r.codigo, r.movto, r.info, r.custo
        FROM razao r
        WHERE r.data <= p_dt
        ORDER BY r.codigo, r.data DESC, r.chavepri DESC
    )
    SELECT s.codigo, e.situacao, e.un, s.data, s.qt, coalesce(nullif(compra.custo, 0), nullif(u.custo, 0), e.custo),
           s.tipo, s.grade, s.cor, s.lote
    FROM saldo s
    JOIN estoque e ON e.codigo = s.codigo AND e.tipo NOT IN ('07', '08', '09')
    LEFT JOIN ultimo u ON u.codigo = s.codigo
    LEFT JOIN LATERAL (
        SELECT max(i.custo) AS custo
        FROM compra c JOIN icompra i ON i.codigo = c.codigo AND i.codprod = u.codigo
        WHERE u.movto = 'CO' AND c.codigo = CASE WHEN u.info ~ '^[0-9]{1,9}$' THEN u.info::integer END
          AND coalesce(i.deucusto = '1', c.atucustoitem = '1' AND c.pagto IS DISTINCT FROM 'B'
                                         AND i.cfop IS DISTINCT FROM 5152 AND coalesce(i.vprod_nf, i.unitario) > 0 AND i.desconto < 100)
    ) compra ON true
    ORDER BY s.codigo, s.grade, s.cor, s.lote, s.tipo DESC
$$;

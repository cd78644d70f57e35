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

-- When the place was first counted after that moment and until the other; null if it was not. Location 0 stands for no
-- location. What a late posting writes beside a count is none itself, and tells its own moment.
CREATE OR REPLACE FUNCTION usp_PrimeiraContagem(p_codigo integer, p_codfil integer, p_tipo text, p_estloc integer,
                                                p_desde timestamp, p_ate timestamp) RETURNS timestamp
LANGUAGE plpgsql STABLE AS $$
BEGIN
    RETURN (SELECT r.data FROM razaloja r LEFT JOIN razalocdep d USING (chavepri)
            WHERE r.codigo = p_codigo AND r.codfil = p_codfil AND r.data > p_desde AND r.data <= p_ate
              AND r.movto = 'BL' AND r.ocorrido IS NULL AND r.tipo = p_tipo
              AND coalesce(d.locdep, 0) = greatest(p_estloc, 0)
            ORDER BY r.data LIMIT 1);
END
$$;

-- Writes one ledger row, moves the balances and answers the row's key. The row's saldo is that of its own place, lot,
-- size and colour. The product stays locked until the transaction ends, so ledger keys follow the running balance.
--
-- What moved before its place was counted, and is posted only now, was seen by that count: a "BL" row of the opposite
-- quantity, dated like the count, leaves the balance as counted. See est_OcorreuEm.
CREATE OR REPLACE FUNCTION usp_AtuEstoque(p_codigo integer, p_data timestamp, p_movto text, p_docto text,
                                          p_quant numeric, p_unitario numeric, p_descacres numeric, p_tipo text,
                                          p_coduser integer, p_codfil integer, p_info text, p_estloc integer,
                                          p_lote integer, p_grade integer, p_cor integer,
                                          p_custo_da_filial boolean) RETURNS bigint
LANGUAGE plpgsql AS $$
DECLARE
    v_ocorrido text := current_setting('pdv.ocorrido', true);
    v_quando   timestamp := coalesce(nullif(v_ocorrido, '')::timestamp, p_data);
    v_contagem timestamp;
    sem_saldo  boolean;
    v_custo    numeric;
    v_saldo    numeric := 0;
    chave      bigint;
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

    -- A sale exported late, or a purchase typed late, may not be the last.
    IF p_movto = 'VE' THEN
        UPDATE estoque SET dtultve = greatest(dtultve, v_quando) WHERE codigo = p_codigo;
        UPDATE estoque_aux SET dtultve = greatest(dtultve, v_quando) WHERE codigo = p_codigo AND codfil = p_codfil;
    ELSIF p_movto = 'CO' THEN
        UPDATE estoque SET dtultco = greatest(dtultco, v_quando) WHERE codigo = p_codigo;
        UPDATE estoque_aux SET dtultco = greatest(dtultco, v_quando) WHERE codigo = p_codigo AND codfil = p_codfil;
    END IF;

    IF v_ocorrido <> '' AND p_movto <> 'BL' AND sem_saldo IS NOT TRUE
       AND coalesce(current_setting('pdv.fora_das_contagens', true), '') = '' THEN
        v_contagem := usp_PrimeiraContagem(p_codigo, p_codfil, p_tipo, p_estloc, v_ocorrido::timestamp, p_data);
    END IF;
    IF v_contagem IS NOT NULL THEN
        PERFORM set_config('pdv.ocorrido', v_contagem::text, true);
        PERFORM usp_AtuEstoque(p_codigo, p_data, 'BL', p_docto, -p_quant, 0, 0, p_tipo, p_coduser, p_codfil, '',
                               p_estloc, p_lote, p_grade, p_cor, p_custo_da_filial);
        PERFORM set_config('pdv.ocorrido', v_ocorrido, true);
    END IF;
    RETURN chave;
END
$$;

-- Whether a purchase's line gave the product its cost, if only for the days before a newer purchase's. One of an older
-- version does not say, but its purchase does.
CREATE OR REPLACE FUNCTION deu_custo(c compra, i icompra) RETURNS boolean
LANGUAGE sql IMMUTABLE AS $$
    SELECT coalesce(i.deucusto IN ('1', '2'), c.atucustoitem = '1' AND c.atuestoque = '1' AND c.pagto IS DISTINCT FROM 'B'
                                      AND i.cfop IS DISTINCT FROM 5152 AND coalesce(i.vprod_nf, i.unitario) > 0
                                      AND i.desconto < 100)
$$;

-- Which of two purchases is the newer: the greater. What came in last is, but an invoice counts as come in at most ten
-- days after its issue, since a forgotten one says what goods cost then; and of one day the one issued last.
CREATE OR REPLACE FUNCTION chegada_da_compra(p_emissao timestamp, p_dtentrada timestamp) RETURNS date[]
LANGUAGE sql IMMUTABLE AS $$
    SELECT ARRAY[coalesce(least(p_dtentrada, p_emissao + interval '10 days'), '-infinity')::date,
                 coalesce(p_emissao, p_dtentrada, '-infinity')::date]
$$;

-- The greatest of a product's purchases is the newest that gave a cost, or else the newest. Of two that are equally new
-- it is the one finished last.
CREATE OR REPLACE FUNCTION ordem_do_custo(c compra, i icompra) RETURNS timestamp[]
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN deu_custo(c, i) THEN timestamp 'infinity' ELSE '-infinity' END
           || chegada_da_compra(c.emissao, c.dtentrada)::timestamp[] || c.dtstatus
$$;

-- The stock at a moment, of one store or of all (0): a row for each product, size, colour, lot and place, in that
-- order, with the product's last movement until then. With p_agruptipo 1 the deposit is added to the store.
-- It is today's balance less what moved since, so balances that were loaded without a ledger count too. Goods that
-- moved before they were posted count from the moment that they moved.
-- The cost is the one that the product's last movement until then recorded, and else today's: the store's own, where
-- stores keep them. What was posted later recorded a later cost, but a purchase gives the cost that it left the product,
-- whenever it was typed.
DROP FUNCTION IF EXISTS usp_Inventario(timestamp, integer, integer);
CREATE OR REPLACE FUNCTION usp_Inventario(p_dt timestamp, p_codfil integer, p_agruptipo integer,
                                          p_custo_da_filial boolean)
RETURNS TABLE (codigo integer, situacao text, un text, data timestamp, qt numeric, ct numeric, tipo text,
               grade integer, cor integer, lote integer)
LANGUAGE sql STABLE AS $$
    -- Each store's rows of a product are read through their index, and only those posted since or the last before.
    WITH produto AS MATERIALIZED (
        SELECT DISTINCT q.codprod AS codigo, q.codfil
        FROM estqt q JOIN estoque e ON e.codigo = q.codprod AND e.tipo NOT IN ('07', '08', '09')
        WHERE p_codfil IN (0, q.codfil)
    ), parcela (codigo, grade, cor, lote, tipo, qt) AS (
        SELECT q.codprod, q.grade, q.cor, q.lote, lugar.tipo, lugar.qt
        FROM estqt q, LATERAL (VALUES ('L', q.qtl), ('D', q.qtd)) lugar (tipo, qt)
        WHERE p_codfil IN (0, q.codfil) AND (lugar.tipo = 'L' OR lugar.qt <> 0)
        UNION ALL
        SELECT p.codigo, d.*
        FROM produto p, LATERAL (
            SELECT coalesce(r.grade, 0), coalesce(r.cor, 0), coalesce(r.lote, 0), r.tipo, -sum(r.quant)
            FROM razaloja r
            WHERE r.codigo = p.codigo AND r.codfil = p.codfil AND r.data > p_dt AND coalesce(r.ocorrido, r.data) > p_dt
            GROUP BY 1, 2, 3, 4) d
    ), saldo AS (
        SELECT p.codigo, p.grade, p.cor, p.lote, CASE p_agruptipo WHEN 1 THEN 'L' ELSE p.tipo END AS tipo,
               sum(p.qt) AS qt
        FROM parcela p
        GROUP BY 1, 2, 3, 4, 5
    ), ultimo AS (
        SELECT DISTINCT ON (p.codigo) r.*
        FROM produto p, LATERAL (
            SELECT r.codigo, r.data, r.chavepri, r.movto, r.info, r.custo FROM razaloja r
            WHERE r.codigo = p.codigo AND r.codfil = p.codfil AND r.data <= p_dt
              AND NOT (r.movto = 'BL' AND r.ocorrido IS NOT NULL) -- beside the late row that it follows
            ORDER BY r.data DESC, r.chavepri DESC LIMIT 1) r
        ORDER BY p.codigo, r.data DESC, r.chavepri DESC
    ), tardia AS (
        SELECT r.*
        FROM produto p, LATERAL (
            SELECT r.codigo, r.ocorrido, r.chavepri, r.movto, r.info, r.custo FROM razaloja r
            WHERE r.codigo = p.codigo AND r.codfil = p.codfil AND r.data > p_dt AND r.movto = 'CO' AND r.ocorrido <= p_dt
            OFFSET 0) r
    ), movimento AS MATERIALIZED (
        SELECT m.*, compra.*
        FROM (SELECT *, false AS tardia FROM ultimo UNION ALL SELECT *, true FROM tardia) m
        LEFT JOIN LATERAL (
            SELECT max(i.custo) AS custo_dela, max(chegada_da_compra(c.emissao, c.dtentrada)) AS chegada
            FROM compra c JOIN icompra i ON i.codigo = c.codigo AND i.codprod = m.codigo
            WHERE m.movto = 'CO' AND c.codigo = CASE WHEN m.info ~ '^[0-9]{1,9}$' THEN m.info::integer END
              AND deu_custo(c, i) AND (m.tardia OR i.deucusto IS DISTINCT FROM '2')
        ) compra ON true
    ), nova AS MATERIALIZED (
        -- The newest purchase of each product, among those that may be newer than a late one.
        SELECT i.codprod AS codigo, max(chegada_da_compra(c.emissao, c.dtentrada)) AS chegada
        FROM compra c JOIN icompra i ON i.codigo = c.codigo
        WHERE c.dtentrada >= (SELECT min(chegada[1]) FROM movimento WHERE tardia) AND c.dtentrada <= p_dt
          AND p_codfil IN (0, c.codfil) AND c.posicao = 'F' AND deu_custo(c, i)
        GROUP BY 1
    ), valor AS (
        SELECT DISTINCT ON (m.codigo) m.codigo, coalesce(nullif(m.custo_dela, 0), nullif(m.custo, 0)) AS custo
        FROM movimento m
        LEFT JOIN nova n ON n.codigo = m.codigo
        WHERE NOT m.tardia OR m.custo_dela > 0 AND (n.chegada > m.chegada) IS NOT TRUE
        ORDER BY m.codigo, m.tardia DESC, m.data DESC, m.chavepri DESC
    )
    SELECT s.codigo, e.situacao, e.un, u.data, s.qt, coalesce(v.custo, a.custo, e.custo), s.tipo, s.grade, s.cor, s.lote
    FROM saldo s
    JOIN estoque e ON e.codigo = s.codigo AND e.tipo NOT IN ('07', '08', '09')
    LEFT JOIN estoque_aux a ON p_custo_da_filial AND a.codigo = s.codigo AND a.codfil = p_codfil
    LEFT JOIN ultimo u ON u.codigo = s.codigo
    LEFT JOIN valor v ON v.codigo = s.codigo
    ORDER BY s.codigo, s.grade, s.cor, s.lote, s.tipo DESC
$$;

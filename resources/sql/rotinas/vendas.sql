-- Whether a row of the stock ledger is a line of a sale that was neither taken off it nor replaced.
CREATE OR REPLACE FUNCTION linha_de_venda(r razaloja) RETURNS boolean
LANGUAGE sql IMMUTABLE AS $$
    SELECT r.movto = 'VE' AND r.info <> 'RET'
$$;

-- Those lines of one sale, in the units sold. `bruto` is what a line costs without its own discount or surcharge,
-- `liquido` with it; both are rounded line by line, as on the receipt, so that their sums agree with it.
CREATE OR REPLACE FUNCTION linhas_da_venda(p_venda integer)
RETURNS TABLE (chavepri bigint, codigo integer, quant numeric, unitario numeric, descacres numeric, bruto numeric,
               liquido numeric, custo numeric, info varchar, tipo varchar, grade integer, cor integer, lote integer,
               unemb varchar, fatorve numeric, encomenda integer)
LANGUAGE sql STABLE AS $$
    SELECT r.chavepri, r.codigo, -r.quant, r.unitario, r.descacres, round(-r.quant * r.unitario, 2),
           round(-r.quant * r.unitario, 2) + r.descacres, r.custo, r.info, r.tipo, r.grade, r.cor, r.lote,
           r.unemb, r.fatorve, r.encomenda
    FROM razaloja r
    WHERE r.processo = p_venda::text AND linha_de_venda(r)
$$;

-- A DAV's lines, a row for each line and employee share, in line order.
DROP FUNCTION IF EXISTS usp_CarregaItensDavPre;
CREATE OR REPLACE FUNCTION usp_CarregaItensDavPre(p_codigo integer, p_codfil integer)
RETURNS TABLE (seq integer, codprod integer, nome text, un text, icms_sai text, tipo text, descplano text,
               chkfunariovnd text, aliq numeric, quant numeric, unitario numeric, descacres numeric, posicao text,
               codsup integer, embalagem integer, recolher text, encomenda text, descricao_aux text, grade integer,
               nomegrade text, cor integer, nomecor text, lote integer, nomelote text, venctolote date,
               eanemb text, fatorean numeric, precoean numeric, precoantes numeric,
               funario integer, nfun text, fracao text, dtinifracao timestamp, dtfimfracao timestamp,
               funario2 integer, nfun2 text, fracao2 text, dtinifracao2 timestamp, dtfimfracao2 timestamp)
LANGUAGE sql STABLE AS $$
    SELECT i.seq, i.codprod, e.nome, e.un, e.icms_sai, e.tipo, e.descplano,
           e.chkfunariovnd, a.valor, i.quant, i.unitario, i.descacres,
           i.posicao, i.codsup, i.embalagem, i.recolher, i.encomenda, i.descricao_aux, i.grade,
           g.nome, i.cor, c.nome, i.lote, l.nome, l.dtvalid, i.eanemb, i.fatorean, i.precoean, i.precoantes,
           s.funario, f1.nome, s.fracao, s.dtinifracao, s.dtfimfracao,
           s.funario2, f2.nome, s.fracao2, s.dtinifracao2, s.dtfimfracao2
    FROM davpre_i i
    LEFT JOIN function_estoque_auxiliar(p_codfil) e ON e.codigo = i.codprod
    LEFT JOIN aliquota a ON a.codigo = e.aliquota
    LEFT JOIN grade g ON g.codigo = i.grade
    LEFT JOIN cor c ON c.codigo = i.cor
    LEFT JOIN estlote l ON l.codigo = i.lote
    LEFT JOIN davpre_if s ON s.codigo = i.codigo AND s.seq = i.seq
    LEFT JOIN at_funario f1 ON f1.codigo = s.funario
    LEFT JOIN at_funario f2 ON f2.codigo = s.funario2
    WHERE i.codigo = p_codigo
    ORDER BY i.seq, s.dtinifracao, s.funario
$$;

-- The interstate ICMS rate of a customer's state; 0 within the store's own.
CREATE OR REPLACE FUNCTION usp_ChecaAliqInterUF(p_resp integer, p_uf text) RETURNS numeric
LANGUAGE sql STABLE AS $$
    SELECT coalesce(max(a.interuf), 0)
    FROM cliente c
    JOIN cidades m ON m.codigo = c.municipio AND m.uf <> upper(p_uf)
    JOIN aliquota a ON a.estado = m.uf
    WHERE c.codigo = p_resp
$$;

-- What a DAV's delivery starts from: the customer's address, on a row for each line that stands.
CREATE OR REPLACE FUNCTION usp_EntregaDavPre(cod integer)
RETURNS TABLE (data timestamp, resp integer, fone text, endereco text, numero integer, complem text, bairro text,
               cidade integer, cep text, refcia text, codprod integer, nomeprod text, unprod text, grade integer,
               nomegrade text, cor integer, nomecor text, lote integer, nomelote text, venctolote date, quant numeric,
               encomenda text)
LANGUAGE sql STABLE AS $$
    SELECT d.emissao, d.resp, c.fone1, c.endereco, c.numero, c.complem, c.bairro, c.municipio, c.cep, c.refcia,
           i.codprod, e.nome, e.un, i.grade, g.nome, i.cor, k.nome, i.lote, l.nome, l.dtvalid, i.quant, i.encomenda
    FROM davpre d
    JOIN davpre_i i ON i.codigo = d.codigo AND i.posicao = 'F'
    LEFT JOIN cliente c ON c.codigo = d.resp
    LEFT JOIN estoque e ON e.codigo = i.codprod
    LEFT JOIN grade g ON g.codigo = i.grade
    LEFT JOIN cor k ON k.codigo = i.cor
    LEFT JOIN estlote l ON l.codigo = i.lote
    WHERE d.codigo = cod
    ORDER BY i.seq
$$;

-- Whether a sale's lines name the DAVs that they came from. Those of an earlier version's till do not, and each of its
-- DAVs has them all.
CREATE OR REPLACE FUNCTION linhas_nomeiam_dav(p_venda integer) RETURNS boolean
LANGUAGE sql STABLE AS $$
    SELECT EXISTS (SELECT FROM razaloja r JOIN razaloja_dav x ON x.razaloja = r.chavepri
                   WHERE r.processo = p_venda::text)
$$;

-- What a DAV still has to be delivered or to have been: its lines while it is unsold, then what its sale keeps of them,
-- which the till may have taken off, the customer returned or the office replaced.
CREATE OR REPLACE FUNCTION usp_ItensMantidosDoDav(p_dav integer)
RETURNS TABLE (codprod integer, grade integer, cor integer, quant numeric)
LANGUAGE sql STABLE AS $$
    SELECT i.codprod, coalesce(i.grade, 0), coalesce(i.cor, 0), sum(i.quant)
    FROM davpre d JOIN davpre_i i ON i.codigo = d.codigo AND i.posicao <> 'C'
    WHERE d.codigo = p_dav AND coalesce(d.nvenda, 0) = 0
    GROUP BY 1, 2, 3
    UNION ALL
    SELECT r.codigo, coalesce(r.grade, 0), coalesce(r.cor, 0), sum(r.quant - coalesce(v.quant, 0))
    FROM davpre d
    JOIN linhas_da_venda(d.nvenda) r ON r.quant > 0
    LEFT JOIN razaloja_dav x ON x.razaloja = r.chavepri
    LEFT JOIN LATERAL (SELECT sum(v.quant) AS quant
                       FROM devoluc o
                       JOIN razaloja v ON v.processo = o.codigo::text AND v.movto = 'DV' AND v.info = r.chavepri::text
                       WHERE o.nvenda = d.nvenda AND o.posicao = 'F') v ON true
    WHERE d.codigo = p_dav AND d.nvenda > 0
      AND (x.davpre = d.codigo OR d.vndcodoff IS NULL OR NOT linhas_nomeiam_dav(d.nvenda))
    GROUP BY 1, 2, 3
$$;

-- A checksum of what a DAV sells, to whom and for how much. Its notes are left out.
CREATE OR REPLACE FUNCTION usp_ResumoDoDav(p_dav integer) RETURNS integer
LANGUAGE sql STABLE AS $$
    SELECT ('x' || left(md5(concat_ws('|', d.resp, d.total, d.descacres,
                (SELECT string_agg(concat_ws(' ', i.seq, i.codprod, i.posicao, i.quant, i.unitario, i.descacres, i.grade,
                                             i.cor, i.lote, i.embalagem, i.encomenda), '|' ORDER BY i.seq)
                 FROM davpre_i i WHERE i.codigo = d.codigo))), 6))::bit(24)::integer
    FROM davpre d WHERE d.codigo = p_dav
$$;

-- A stored delivery, on a row for each item and programming, in item order.
CREATE OR REPLACE FUNCTION usp_EntregaDoBanco(cod integer)
RETURNS TABLE (data timestamp, resp integer, fone text, endereco text, bairro text, cidade integer, cep text, obs text,
               posicao text, coduser integer, davpre integer, seq integer, codprod integer, nomeprod text, unprod text,
               grade integer, nomegrade text, cor integer, nomecor text, lote integer, nomelote text, venctolote date,
               qtfonte numeric, qtentregar numeric, qtdevolvida numeric, useritem integer, flagencomenda text,
               codencomenda integer, seq_p integer, dtprogramado timestamp, qtprog numeric, posicaoprog text,
               dtentrega timestamp, userprog integer, romaneio integer, devoluc numeric)
LANGUAGE sql STABLE AS $$
    SELECT d.data, d.resp, d.fone, d.endereco, d.bairro, d.cidade, d.cep, d.obs, d.posicao, d.coduser, d.davpre,
           i.seq, i.codprod, e.nome, e.un, i.grade, g.nome, i.cor, k.nome, i.lote, l.nome, l.dtvalid,
           i.qtfonte, i.qtentregar, i.qtdevolvida, i.coduser, i.flagencomenda, i.codencomenda,
           p.seq, p.dtprogramado, p.qt, p.posicao, p.dtentrega, p.coduser, p.romaneio, p.devoluc
    FROM entrega d
    LEFT JOIN entrega_i i ON i.codigo = d.codigo
    LEFT JOIN entrega_p p ON p.codigo = i.codigo AND p.seq = i.seq
    LEFT JOIN estoque e ON e.codigo = i.codprod
    LEFT JOIN grade g ON g.codigo = i.grade
    LEFT JOIN cor k ON k.codigo = i.cor
    LEFT JOIN estlote l ON l.codigo = i.lote
    WHERE d.codigo = cod
    ORDER BY i.seq, p.id
$$;

-- The number by which lists name a sale: an order's own; a till sale's coupon or NFC-e, unless the shop goes by the
-- till's own numbers.
CREATE OR REPLACE FUNCTION numero_da_venda(v venda, p_coo integer, p_interno boolean) RETURNS integer
LANGUAGE sql IMMUTABLE AS $$
    SELECT CASE WHEN p_interno OR v.flagvnd = 'PE' THEN v.codoff ELSE coalesce(p_coo, nullif(v.nfce_num, 0), v.codoff) END
$$;

-- Whom lists name as the customer of a DAV or pre-sale: for the unidentified consumer, the beginning of its remark,
-- which is where the name is typed.
CREATE OR REPLACE FUNCTION nome_no_dav(d davpre, c cliente) RETURNS text
LANGUAGE sql IMMUTABLE AS $$
    SELECT coalesce(CASE WHEN d.resp = 999999 THEN nullif(left(regexp_replace(d.obs, '\s+', ' ', 'g'), 40), '') END, c.nome)
$$;

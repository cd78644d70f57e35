-- What the fiscal books read of each kind of document. The lines of a document come in the order of their seq.

-- A product's fiscal data as one store sees it.
CREATE OR REPLACE FUNCTION usp_Escrit_Produto(p_produto integer, p_filial integer, p_entrada boolean)
RETURNS TABLE (nome text, un text, tipo text, codncm text, icms_sai text, aliqicms_cad numeric, cstpis text,
               aliqpis numeric, aliqcofins numeric, naturezapis text)
LANGUAGE sql STABLE AS $$
    SELECT e.nome, e.un, e.tipo, e.codncm, e.icms_sai, a.valor, CASE WHEN p_entrada THEN p.entrada ELSE p.saida END,
           p.aliqpis, p.aliqcofins, to_char(nullif(e.natrecpiscof, 0), 'FM000')
    FROM function_estoque_auxiliar(p_filial) e
    LEFT JOIN aliquota a ON a.codigo = e.aliquota
    LEFT JOIN piscof p ON p.codigo = e.piscof
    WHERE e.codigo = p_produto
$$;

-- A sale with its latest NFC-e outcome. The event's own "V" also marks rejected and unsent notes, so the situation
-- comes from the authority's code: V valid, C cancelled, I voided, empty when it never came into force. A valid note
-- has the authority's date, and any other its sale's, however late it was cancelled.
CREATE OR REPLACE FUNCTION usp_Escrit_Nfce(p_venda integer)
RETURNS TABLE (nfce_num integer, nfce_ser integer, nfce_chv text, descacres numeric, resp integer, datahora timestamp,
               nfe_sit text, codfil integer)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(nullif(v.nfce_num, 0), ev.numero), coalesce(v.nfce_ser, ev.serie), v.nfce_chv, v.descacres, v.resp,
           CASE fisco_ClasseDoCStat(ev.cstat) WHEN 'V' THEN ev.datahora ELSE coalesce(v.data, ev.datahora) END,
           translate(fisco_ClasseDoCStat(ev.cstat), 'DP', ''),
           v.codfil
    FROM venda v
    JOIN eventos_nfce ev ON ev.codvnd = v.codigo
    WHERE v.codigo = p_venda
    ORDER BY ev.datahora DESC NULLS LAST
    LIMIT 1
$$;

-- The PIS and COFINS that a sale's line has stored: none where its product had no class yet, whatever its rates say.
CREATE OR REPLACE FUNCTION piscofins_da_linha(i vendai) RETURNS TABLE (cst text, aliqpis numeric, aliqcofins numeric)
LANGUAGE sql STABLE AS $$
    SELECT i.cst_piscofins, i.aliqpis, i.aliqcofins WHERE i.cst_piscofins <> ''
$$;

-- A sale's lines with what their document says of them, and their products' own classes where a row from before that was
-- stored says nothing. See LeTributosDaVenda. OFFSET 0 keeps each product a lookup by its key: for many sales at once the
-- planner would read the whole registry. No store's own values are asked, and usp_Escrit_Produto without them would take
-- the planner longer than the sale's whole export: a till holds the others up meanwhile.
DROP FUNCTION IF EXISTS usp_Escrit_NfceItens;
CREATE OR REPLACE FUNCTION usp_Escrit_NfceItens(p_venda integer)
RETURNS TABLE (seq integer, codprod integer, nome text, un text, tipo text, codncm text, icms_sai text,
               aliqicms_cad numeric, cstpis text, aliqpis numeric, aliqcofins numeric, naturezapis text, quant numeric,
               unitario numeric, subtotal numeric, basenfce numeric, aliqicm numeric, aliqfcp numeric,
               reducaobasecalculo numeric, origem text, codtrib text, cfop text)
LANGUAGE sql STABLE AS $$
    SELECT i.seq, i.codprod, p.nome, p.un, p.tipo, p.codncm, i.cst, i.aliqicm + i.aliqfcp,
           coalesce(d.cst, p.cstpis), coalesce(d.aliqpis, p.aliqpis), coalesce(d.aliqcofins, p.aliqcofins),
           CASE WHEN d.cst <> p.cstpis THEN '999' ELSE p.naturezapis END, i.quant, i.unitario, i.subtotal,
           i.basenfce, i.aliqicm, i.aliqfcp, i.reducaobasecalculo, p.origem, i.codtrib, i.cfop
    FROM vendai i
    LEFT JOIN LATERAL (SELECT e.nome, e.un, e.tipo, e.codncm, e.origem, c.saida AS cstpis, c.aliqpis, c.aliqcofins,
                              to_char(nullif(e.natrecpiscof, 0), 'FM000') AS naturezapis
                       FROM estoque e LEFT JOIN piscof c ON c.codigo = e.piscof WHERE e.codigo = i.codprod
                       OFFSET 0) p ON true
    LEFT JOIN LATERAL piscofins_da_linha(i) d ON true
    WHERE i.nvenda = p_venda AND i.aliquota IS DISTINCT FROM 'CANC'
$$;

DROP FUNCTION IF EXISTS usp_Escrit_Nfe;
CREATE OR REPLACE FUNCTION usp_Escrit_Nfe(p_nota integer)
RETURNS TABLE (operacao text, numero integer, modelo text, serie text, emissao timestamp, resp integer, totnf numeric,
               nfe_key text, codfil integer, crt text, nfe_sit text, posicao text, vl_icmsdeson numeric,
               modofrete text)
LANGUAGE sql STABLE AS $$
    SELECT operacao, numero, modelo, serie, emissao, resp, totnf, nfe_key, codfil, crt, nfe_sit, posicao, vl_icmsdeson,
           CASE trim(transport_mode) WHEN 'S' THEN '9' ELSE trim(transport_mode) END
    FROM fc_nf
    WHERE codigo = p_nota
$$;

-- An exit has the PIS and COFINS that its invoice states, and an entry those of the class that it was invoiced under, or
-- else the product's. The product's revenue nature belongs to its own CST.
DROP FUNCTION IF EXISTS usp_Escrit_NfeItens;
CREATE OR REPLACE FUNCTION usp_Escrit_NfeItens(p_nota integer, p_filial integer)
RETURNS TABLE (seq integer, codprod integer, nome text, un text, tipo text, codncm text, icms_sai text,
               aliqicms_cad numeric, cstpis text, aliqpis numeric, aliqcofins numeric, naturezapis text, quant numeric,
               unitario numeric, descto numeric, seguro numeric, frete numeric, outros numeric, cfop integer, cst text,
               bicms numeric, aicms numeric, aliq_fcp numeric, valordiferimento numeric, mvast numeric, basest numeric,
               vst numeric, vl_fcpst numeric, vipi numeric, basepis numeric, icmsdeson numeric)
LANGUAGE sql STABLE AS $$
    SELECT i.id, i.codprod, p.nome, coalesce(nullif(i.un, ''), p.un), p.tipo, p.codncm, p.icms_sai, p.aliqicms_cad,
           coalesce(c.cst, p.cstpis), coalesce(c.aliqpis, p.aliqpis), coalesce(c.aliqcofins, p.aliqcofins),
           CASE WHEN c.cst <> p.cstpis THEN '999' ELSE p.naturezapis END,
           i.quant, i.unitario, i.descto, i.seguro, i.frete, i.outros,
           i.cfop, i.cst, i.bicms, i.aicms, i.aliq_fcp, i.valordiferimento, i.mvast, i.bst, i.vst, i.vl_fcpst, i.vipi,
           CASE WHEN d.declarado THEN i.basepis END, i.valor_icmsdeson
    FROM fc_nf n
    JOIN fc_nfi i ON i.codigo = n.codigo
    LEFT JOIN LATERAL usp_Escrit_Produto(i.codprod, p_filial, n.operacao = 'EN') p ON true
    LEFT JOIN piscof k ON k.codigo = i.codpiscof
    CROSS JOIN LATERAL (SELECT n.operacao <> 'EN' AND i.cstpis <> '' AS declarado) d
    CROSS JOIN LATERAL (SELECT CASE WHEN d.declarado THEN i.cstpis WHEN n.operacao = 'EN' THEN k.entrada ELSE k.saida END AS cst,
                               CASE WHEN d.declarado THEN i.aliqpis ELSE k.aliqpis END AS aliqpis,
                               CASE WHEN d.declarado THEN i.aliqcofins ELSE k.aliqcofins END AS aliqcofins) c
    WHERE n.codigo = p_nota
$$;

DROP FUNCTION IF EXISTS usp_Escrit_Compra;
CREATE OR REPLACE FUNCTION usp_Escrit_Compra(p_compra integer)
RETURNS TABLE (posicao text, refcia text, serie text, resp integer, emissao timestamp, dtentrada timestamp,
               valortot numeric, chavenfe text, codfil integer, crt text, vl_icmsdeson numeric, modofrete text)
LANGUAGE sql STABLE AS $$
    SELECT posicao, refcia, serie, fornec, emissao, dtentrada, valortot, chavenfe, codfil, crt, vl_icmsdeson, modofrete
    FROM compra
    WHERE codigo = p_compra
$$;

-- The ICMS that a purchase's line was charged, which is what its store may credit: what was deferred isn't in it.
CREATE OR REPLACE FUNCTION icms_cobrado(i icompra) RETURNS numeric
LANGUAGE sql IMMUTABLE AS $$
    SELECT coalesce(i.vicms_nf, round(i.basecalc * i.icms / 100 - i.valordiferimento, 2))
$$;

-- Here desconto is a percentage, vst is already in cents so that it is rounded only once, and vicms_nf is what was charged
-- also where it was typed: offices that still run the program of before the upgrade read it by that name.
DROP FUNCTION IF EXISTS usp_Escrit_CompraItens;
CREATE OR REPLACE FUNCTION usp_Escrit_CompraItens(p_compra integer, p_filial integer)
RETURNS TABLE (seq integer, codprod integer, nome text, un text, tipo text, codncm text, icms_sai text,
               aliqicms_cad numeric, cstpis text, aliqpis numeric, aliqcofins numeric, naturezapis text, quant numeric,
               unitario numeric, desconto numeric, seguro numeric, frete numeric, outros numeric, cfop integer, cst text,
               codre text, codre_auto text, bicms numeric, aicms numeric, basest numeric, vst numeric, vipi numeric,
               valorfcp numeric, vprod_nf numeric, vdesc_nf numeric, vicms_nf numeric, fator numeric,
               cfop_dest integer, icmsdeson numeric)
LANGUAGE sql STABLE AS $$
    SELECT i.seq, i.codprod, p.*, i.quant, i.unitario, i.desconto, i.seguro, i.frete, i.outros, i.cfop, i.cst, i.codre,
           i.codre_auto, i.basecalc, i.icms, i.basest, coalesce(i.vst_nf, round(i.basest * i.aliqst / 100, 2)), i.vipi,
           i.valorfcp, i.vprod_nf, i.vdesc_nf, icms_cobrado(i), fator_da_embalagem(i.fator), i.cfop_dest,
           i.valor_icmsdeson
    FROM icompra i
    LEFT JOIN LATERAL usp_Escrit_Produto(i.codprod, p_filial, true) p ON true
    WHERE i.codigo = p_compra
$$;

-- Whether a store has had a production note authorised, of either model. An older NF-e does not say, and counts as one.
CREATE OR REPLACE FUNCTION usp_LojaEmProducao(p_filial integer) RETURNS boolean
LANGUAGE sql STABLE AS $$
    SELECT EXISTS (SELECT FROM eventos_nfce
                   WHERE codfil = p_filial AND ambiente = 'P' AND fisco_ClasseDoCStat(cstat) IN ('V', 'C'))
        OR EXISTS (SELECT FROM fc_nf
                   WHERE codfil = p_filial AND modelo = '55' AND nfe_sit IN ('A', 'C') AND ambiente IS DISTINCT FROM 'H')
$$;

-- The trial NF-e that a store's tax files leave out, which is all of them once it is in production.
CREATE OR REPLACE FUNCTION usp_NfeDeEnsaio(p_filial integer) RETURNS TABLE (codigo integer)
LANGUAGE sql STABLE AS $$
    SELECT n.codigo FROM fc_nf n
    WHERE n.codfil = p_filial AND n.modelo = '55' AND n.ambiente = 'H' AND (SELECT usp_LojaEmProducao(p_filial))
$$;

-- The trial NFC-e that they leave out. A number that was used again in production is that note's.
CREATE OR REPLACE FUNCTION usp_NfceDeEnsaio(p_filial integer) RETURNS TABLE (serie integer, numero integer)
LANGUAGE sql STABLE AS $$
    SELECT e.serie, e.numero
    FROM eventos_nfce e
    WHERE e.codfil = p_filial AND e.ambiente = 'H'
      AND (SELECT usp_LojaEmProducao(p_filial))
      AND NOT EXISTS (SELECT FROM eventos_nfce p
                      WHERE p.codfil = p_filial AND p.ambiente = 'P' AND p.serie = e.serie AND p.numero = e.numero)
$$;

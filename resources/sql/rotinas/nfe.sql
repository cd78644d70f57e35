-- The invoice that stands for a sale, an order or a movement (`fc_nfref.tipo`): the highest numbered, of several. One
-- that was cancelled or rejected does not. "+ 0" keeps the planner from walking all invoices by number to find it.
CREATE OR REPLACE FUNCTION usp_NfVinculada(p_codigo integer, p_tipo text DEFAULT 'V') RETURNS SETOF fc_nf
LANGUAGE sql STABLE AS $$
    SELECT n.*
    FROM fc_nfref r
    JOIN fc_nf n ON n.codigo = r.codnf AND n.posicao = 'F'
    WHERE r.codvnd = p_codigo AND r.tipo = p_tipo
    ORDER BY n.numero + 0 DESC, n.codigo DESC
    LIMIT 1
$$;

-- How many units each of an invoice's line holds, from its `fatorean`, `codprod` and `eannf`. One from before that was
-- stored has what its own product's barcode says. Folded into the query that calls it; given the whole row, that query
-- would carry it through its sorts.
CREATE OR REPLACE FUNCTION fator_do_item(p_fator numeric, p_produto integer, p_ean text) RETURNS TABLE (fator numeric)
LANGUAGE sql STABLE AS $$
    SELECT coalesce(nullif(p_fator, 0), (SELECT max(nullif(s.fator, 0)) FROM estcod s
                                         WHERE s.codigo = p_produto AND s.ean = nullif(p_ean, '')), 1)
$$;

-- The access keys in a text that has them separated by ";", in whatever form they were typed.
CREATE OR REPLACE FUNCTION chaves_de_acesso(p_texto text) RETURNS text[]
LANGUAGE sql IMMUTABLE AS $$
    SELECT array_remove(string_to_array(regexp_replace(p_texto, '[^0-9;]', '', 'g'), ';'), '')
$$;

-- The sales whose notes a document names: an invoice of ours by its code, and any by its access key. `codnf` is null for
-- an NFC-e.
CREATE OR REPLACE FUNCTION vendas_citadas(p_nota integer, p_chaves text) RETURNS TABLE (codvnd integer, codnf integer)
LANGUAGE sql STABLE AS $$
    SELECT codvnd, codnf FROM fc_nfref
    WHERE tipo = 'V' AND codnf IN (SELECT p_nota
                                   UNION SELECT codigo FROM fc_nf WHERE nfe_key = ANY (chaves_de_acesso(p_chaves)))
    UNION SELECT codvnd, NULL FROM eventos_nfce WHERE chave = ANY (chaves_de_acesso(p_chaves)) AND codvnd > 0
$$;

-- The documents that name those sales' notes as their goods come back: internal movements, and customers' own NF-es,
-- which are purchases.
CREATE OR REPLACE FUNCTION devolucoes_das_vendas(p_vendas integer[]) RETURNS TABLE (movimento integer, compra integer)
LANGUAGE sql STABLE AS $$
    WITH nota AS (SELECT n.codigo, n.nfe_key FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf
                  WHERE r.tipo = 'V' AND r.codvnd = ANY (p_vendas)),
    citada AS (SELECT array_agg(chave::text) AS chaves
               FROM (SELECT nfe_key AS chave FROM nota
                     UNION SELECT chave FROM eventos_nfce WHERE codvnd = ANY (p_vendas)) c WHERE chave <> '')
    SELECT codigo, NULL::integer FROM movintc WHERE tipo = 'E' AND nfvinculado IN (SELECT codigo FROM nota)
    UNION SELECT codigo, NULL FROM movintc, citada
          WHERE tipo = 'E' AND nferefavulsas <> '' AND chaves_de_acesso(nferefavulsas) && chaves
    UNION SELECT NULL, codigo FROM compra, citada
          WHERE posicao = 'F' AND nferef <> '' AND chaves_de_acesso(nferef) && chaves
$$;

-- What an invoice keeps of each answer while it is being sent.
CREATE OR REPLACE FUNCTION usp_AtuNf_Chave(p_codigo integer, p_chave text) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_key = p_chave WHERE codigo = p_codigo
$$;

CREATE OR REPLACE FUNCTION usp_AtuNf_Lote(p_codigo integer, p_lote bigint) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_lot = p_lote WHERE codigo = p_codigo
$$;

CREATE OR REPLACE FUNCTION usp_AtuNf_Recibo(p_codigo integer, p_recibo text) RETURNS void
LANGUAGE sql AS $$
    UPDATE fc_nf SET nfe_rec = p_recibo WHERE codigo = p_codigo
$$;

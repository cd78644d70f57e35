-- DAV documents and pre-sales share davpre; the fiscal files and reports read them apart.
CREATE OR REPLACE VIEW dav AS
SELECT d.codigo, d.codoff, d.emissao, d.davop AS op, o.nome, o.flagop, d.resp, d.planove, d.total, d.posicao, d.nvenda,
       d.ecfcod, d.ecfcoo, d.ecfccf, d.obs, d.codfil
FROM davpre d
LEFT JOIN davop o ON o.codigo = d.davop
WHERE d.operacao = 'DAV';

CREATE OR REPLACE VIEW dav_i AS
SELECT i.codigo, i.seq, i.codprod, i.quant, i.unitario, i.descacres, i.posicao
FROM davpre_i i
JOIN davpre d ON d.codigo = i.codigo
WHERE d.operacao = 'DAV';

CREATE OR REPLACE VIEW prevnd AS
SELECT codigo, codoff, emissao, resp, total, posicao, nvenda, produc, codfil
FROM davpre
WHERE operacao = 'PRE';

-- pessoas.csv: customers (C), suppliers (F), makers (B), carriers (T), representatives (P) and others (O), with each one's
-- city by its IBGE code. A limit of 0, or none, is no limit.
--
-- The codes begin at 101, and the program goes on from the last. At the till F7 asks for the customer first: a "1" meant for
-- what comes next would sell in the name of customer 1, who then owes it, and has it on her NFC-e.

-- A spreadsheet takes a document for a number, and drops the zeros in front.
UPDATE pessoa SET tipo = upper(tipo), cpf_cnpj = pg_temp.so_codigo(cpf_cnpj), cep = pg_temp.so_codigo(cep),
                  inscricao = regexp_replace(upper(inscricao), '^ISENT.*', 'ISENTO');
UPDATE pessoa SET cpf_cnpj = lpad(cpf_cnpj, CASE WHEN length(cpf_cnpj) > 11 THEN 14 ELSE 11 END, '0')
WHERE cpf_cnpj ~ '^\d{1,14}$';
UPDATE pessoa SET cep = regexp_replace(cep, '^\d{7}$', '0\&');
-- What some programs write for none.
UPDATE pessoa SET cpf_cnpj = nullif(cpf_cnpj, repeat('0', length(cpf_cnpj))), cep = nullif(cep, '00000000');
UPDATE pessoa SET inscricao = lpad(inscricao, digitos, '0')
FROM cidades c JOIN (VALUES ('AC', 13), ('AM', 9), ('AP', 9), ('CE', 9), ('DF', 13), ('ES', 9), ('MG', 13), ('PE', 9),
                            ('RS', 10)) registro (uf, digitos) USING (uf)
WHERE c.codigo = cidade AND cpf_cnpj ~ '^\d{14}$' AND inscricao ~ '^\d+$' AND length(inscricao) < digitos;

SELECT pg_temp.recusa('pessoas.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas, count(*) OVER (PARTITION BY cpf_cnpj) AS vezes
      FROM pessoa) p, LATERAL (VALUES
    (duvida IS NULL,                                               duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                'codigo is blank'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                       'nome is blank'),
    (codigo IS NULL OR linhas = 1,                                 'another line has the same codigo'),
    (codigo NOT IN (SELECT c.codigo FROM cliente c),               'a registered person has its codigo'),
    (coalesce(tipo, '') ~ '^[CFBTPO]$',                            'tipo is not C, F, B, T, P or O'),
    (cpf_cnpj ~ '^(\d{11}|\d{14})$' AND pg_temp.confere(cpf_cnpj), 'cpf_cnpj is not valid'),
    (cpf_cnpj IS NULL OR vezes = 1,                                'somebody else has the same cpf_cnpj'),
    (cep ~ '^\d{8}$',                                              'cep does not have 8 digits'),
    (nullif(cidade, 0) IN (SELECT codigo FROM cidades),            'cidade is not an IBGE code'),
    (pg_temp.quantia(limite) IS NOT NULL,                          'limite is not clear: ' || limite)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO cliente (codigo, tpcad, nome, cpfcgc, inscestrg, endereco, numero, complem, bairro, municipio, cep, fone1, limite,
                     codfil)
SELECT codigo, tipo, nome,
       regexp_replace(regexp_replace(cpf_cnpj, '^(..)(...)(...)(....)(..)$', '\1.\2.\3/\4-\5'),
                      '^(...)(...)(...)(..)$', '\1.\2.\3-\4'),
       inscricao, endereco, nullif(casa[1], '')::integer, casa[2], bairro, cidade,
       regexp_replace(cep, '^(..)(...)', '\1.\2-'), telefone, pg_temp.quantia(limite), 1
FROM pessoa, regexp_replace(numero, '^S\W?(EM )?N\w*\W*|\.(?=\d{3}(\D|$))|[,.]0{1,2}$', '', 'gi') sem_sn,
     regexp_match(sem_sn, '^(\d{0,9})[ ,-]*(.*)$') casa; -- S/N, 120 A
SELECT usp_AcertaSequencia('cliente');
-- So do those of a shop that loads nobody.
UPDATE sequencia SET valor = greatest(valor, 100) WHERE nome = 'CLIENTE';

-- cartoes.csv: what each card company credits, and after how many days. It is a person of pessoas.csv too, and so is the bank
-- that receives PIX. When the company changes, add rows: the old sales keep theirs.
SELECT pg_temp.recusa('cartoes.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas FROM cartao) k, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                  'codigo is blank'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                         'nome is blank'),
    (codigo IS NULL OR linhas = 1,                                   'another line has the same codigo'),
    (EXISTS (SELECT FROM cliente c WHERE c.codigo = administradora), 'administradora is not registered'),
    (coalesce(tipo, '') ~* '^[CD]$',                                 'tipo is not C or D'),
    (dias IS NOT NULL OR duvida IS NOT NULL,                         'dias is blank'),
    (pg_temp.quantia(taxa) IS NOT NULL,                              'taxa is not clear: ' || taxa),
    (pg_temp.quantia(taxa_parcelado) IS NOT NULL,                    'taxa_parcelado is not clear: ' || taxa_parcelado)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO admc (codigo, nome, resp, op, ndias, taxa, taxap)
SELECT codigo, nome, administradora, upper(tipo), dias, pg_temp.quantia(taxa), pg_temp.quantia(taxa_parcelado)
FROM cartao;
SELECT usp_AcertaSequencia('admc');

-- dividas.csv: what customers still owe from before. A document is two letters and a number.
SELECT pg_temp.recusa('dividas.csv', array_agg(concat_ws(' ', cliente, documento) || ': ' || motivo ORDER BY cliente, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY cliente, documento, parcela, vencimento, pg_temp.quantia(valor)) AS vezes
      FROM divida) d, LATERAL (VALUES
    (duvida IS NULL,                                          duvida),
    (vezes = 1,                                               'another line is the same'),
    (EXISTS (SELECT FROM cliente c WHERE c.codigo = d.cliente), 'cliente is not registered'),
    (documento IS NOT NULL OR duvida IS NOT NULL,             'documento is blank'),
    (parcela IS NOT NULL OR duvida IS NOT NULL,               'parcela is blank'),
    (vencimento IS NOT NULL OR duvida IS NOT NULL,            'vencimento is blank'),
    (coalesce(pg_temp.quantia(valor), 0) > 0,                 'valor is not clear: ' || coalesce(valor, 'blank'))
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO receber (codigo, docto, parcela, resp, vencto, valor, valorab, portador, useratu, codfil)
SELECT usp_PegaNumero('RECEBER'), documento, parcela, cliente, vencimento, v, v, 1, 1, 1
FROM divida, pg_temp.quantia(valor) v;

-- pessoas.csv: clientes (C), fornecedores (F), fabricantes (B), transportadoras (T), representantes (P) e outros (O). "cidade" é o
-- código do IBGE. O limite 0, ou em branco, é sem limite.
--
-- Os códigos começam em 101, e o programa continua do último. No caixa, F7 pede primeiro o cliente: um "1" digitado para o que vem
-- depois venderia em nome da cliente 1, que então o deve, e o tem na sua NFC-e.

-- Uma planilha toma um documento por número, e perde os zeros da frente.
UPDATE pessoa SET tipo = upper(tipo), cpf_cnpj = pg_temp.so_codigo(cpf_cnpj), cep = pg_temp.so_codigo(cep),
                  inscricao = regexp_replace(upper(inscricao), '^ISENT.*', 'ISENTO');
UPDATE pessoa SET cpf_cnpj = lpad(cpf_cnpj, CASE WHEN length(cpf_cnpj) > 11 THEN 14 ELSE 11 END, '0')
WHERE cpf_cnpj ~ '^\d{1,14}$';
UPDATE pessoa SET cep = regexp_replace(cep, '^\d{7}$', '0\&');
-- O que alguns programas escrevem para nenhum.
UPDATE pessoa SET cpf_cnpj = nullif(cpf_cnpj, repeat('0', length(cpf_cnpj))), cep = nullif(cep, '00000000');
UPDATE pessoa SET inscricao = lpad(inscricao, digitos, '0')
FROM cidades c JOIN (VALUES ('AC', 13), ('AM', 9), ('AP', 9), ('CE', 9), ('DF', 13), ('ES', 9), ('MG', 13), ('PE', 9),
                            ('RS', 10)) registro (uf, digitos) USING (uf)
WHERE c.codigo = cidade AND cpf_cnpj ~ '^\d{14}$' AND inscricao ~ '^\d+$' AND length(inscricao) < digitos;

SELECT pg_temp.recusa('pessoas.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas, count(*) OVER (PARTITION BY cpf_cnpj) AS vezes
      FROM pessoa) p, LATERAL (VALUES
    (duvida IS NULL,                                               duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                'codigo está em branco'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                       'nome está em branco'),
    (codigo IS NULL OR linhas = 1,                                 'outra linha tem o mesmo codigo'),
    (codigo NOT IN (SELECT c.codigo FROM cliente c),               'já há alguém cadastrado com este codigo'),
    (coalesce(tipo, '') ~ '^[CFBTPO]$',                            'tipo não é C, F, B, T, P nem O'),
    (cpf_cnpj ~ '^(\d{11}|\d{14})$' AND pg_temp.confere(cpf_cnpj), 'cpf_cnpj inválido'),
    (cpf_cnpj IS NULL OR vezes = 1,                                'outra pessoa tem o mesmo cpf_cnpj'),
    (cep ~ '^\d{8}$',                                              'cep sem 8 dígitos'),
    (nullif(cidade, 0) IN (SELECT codigo FROM cidades),            'cidade não é um código do IBGE'),
    (pg_temp.quantia(limite) IS NOT NULL,                          'limite deixa dúvida: ' || limite)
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
-- Também numa loja que não carrega ninguém.
UPDATE sequencia SET valor = greatest(valor, 100) WHERE nome = 'CLIENTE';

-- cartoes.csv: cada administradora de cartões, que também é uma pessoa de pessoas.csv, como o banco que recebe o PIX. Vale-refeição,
-- vale-alimentação, marketplace e aplicativo de entrega são administradoras à parte: cada uma fica com uma taxa e paga depois.
-- "tipo": C crédito, D débito. "dias": em quantos ela paga, contados de novo para cada parcela. A que paga todas de uma vez
-- (antecipação) tem 0: com 1, o que ela paga amanhã se espalha por doze dias. Quando a loja troca de maquininha, inclua linhas: as
-- vendas antigas ficam com as suas.
SELECT pg_temp.recusa('cartoes.csv', array_agg(concat_ws(' ', codigo, nome) || ': ' || motivo ORDER BY codigo, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY codigo) AS linhas FROM cartao) k, LATERAL (VALUES
    (duvida IS NULL,                                                 duvida),
    (coalesce(codigo, 0) > 0 OR duvida IS NOT NULL,                  'codigo está em branco'),
    (nome IS NOT NULL OR duvida IS NOT NULL,                         'nome está em branco'),
    (codigo IS NULL OR linhas = 1,                                   'outra linha tem o mesmo codigo'),
    (EXISTS (SELECT FROM cliente c WHERE c.codigo = administradora), 'administradora não cadastrada'),
    (coalesce(tipo, '') ~* '^[CD]$',                                 'tipo não é C nem D'),
    (dias IS NOT NULL OR duvida IS NOT NULL,                         'dias está em branco'),
    (pg_temp.quantia(taxa) IS NOT NULL,                              'taxa deixa dúvida: ' || taxa),
    (pg_temp.quantia(taxa_parcelado) IS NOT NULL,                    'taxa_parcelado deixa dúvida: ' || taxa_parcelado)
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO admc (codigo, nome, resp, op, ndias, taxa, taxap)
SELECT codigo, nome, administradora, upper(tipo), dias, pg_temp.quantia(taxa), pg_temp.quantia(taxa_parcelado)
FROM cartao;
SELECT usp_AcertaSequencia('admc');

-- dividas.csv: o que os clientes ainda devem de antes. Um documento são duas letras e um número.
SELECT pg_temp.recusa('dividas.csv', array_agg(concat_ws(' ', cliente, documento) || ': ' || motivo ORDER BY cliente, motivo))
FROM (SELECT *, count(*) OVER (PARTITION BY cliente, documento, parcela, vencimento, pg_temp.quantia(valor)) AS vezes
      FROM divida) d, LATERAL (VALUES
    (duvida IS NULL,                                          duvida),
    (vezes = 1,                                               'outra linha é igual'),
    (EXISTS (SELECT FROM cliente c WHERE c.codigo = d.cliente), 'cliente não cadastrado'),
    (documento IS NOT NULL OR duvida IS NOT NULL,             'documento está em branco'),
    (parcela IS NOT NULL OR duvida IS NOT NULL,               'parcela está em branco'),
    (vencimento IS NOT NULL OR duvida IS NOT NULL,            'vencimento está em branco'),
    (coalesce(pg_temp.quantia(valor), 0) > 0,                 'valor deixa dúvida: ' || coalesce(valor, 'em branco'))
) regra (cumprida, motivo)
WHERE NOT cumprida;

INSERT INTO receber (codigo, docto, parcela, resp, vencto, valor, valorab, portador, useratu, codfil)
SELECT usp_PegaNumero('RECEBER'), documento, parcela, cliente, vencimento, v, v, 1, 1, 1
FROM divida, pg_temp.quantia(valor) v;

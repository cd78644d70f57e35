-- Registries that have no screen. Their columns are described in resources/sql/tabelas/; one that is left out takes its
-- default.
-- Only a shop that keeps stock by size and colour (Est_GradeCor) uses these.
INSERT INTO grade (codigo, nome) VALUES (1, 'P'), (2, 'M'), (3, 'G');
INSERT INTO cor (codigo, nome) VALUES (1, 'BRANCO'), (2, 'PRETO');

-- Thousands of parts are found by the maker's reference, by what is equivalent, and on their shelf: columns "codaux1",
-- "similar" and "local" of table "estoque". The names of the last two are in the tables "similar" and "locais". The first
-- is found only with EstCodAux=TRUE, and screens ask for the last only with Est_InfoLoc=TRUE.

-- Why a product of PIS CST 04 to 09 pays none; the accountant has the whole list.
INSERT INTO estnatrecpiscof (cst, codnatrec, descricao) VALUES
    ('04', 202, 'PERFUMARIA, TOUCADOR E HIGIENE PESSOAL'),
    ('04', 423, 'CERVEJAS DE MALTE'),
    ('04', 999, 'OUTROS PRODUTOS'),
    ('06', 105, 'LEGUMES SECOS, ARROZ E FARINHAS'),
    ('06', 116, 'HORTALICAS E FRUTAS'),
    ('06', 121, 'CESTA BASICA'),
    ('06', 999, 'OUTROS PRODUTOS'),
    ('07', 999, 'OUTRAS RECEITAS ISENTAS'),
    ('08', 999, 'OUTRAS RECEITAS SEM INCIDENCIA');

INSERT INTO at_funario (codigo, nome) VALUES (1, 'CARLOS MENDES'), (2, 'BEATRIZ ROCHA'), (3, 'DIEGO TAVARES');

-- Orders need a plan, and so does the till with Ecf_PlanoVeAtivo. "descmaxp" and "descmaxsup" are the largest discounts,
-- in percent, without a supervisor and with one. With AtTabPreco a plan of "tabpreco" '1' has prices of its own: the
-- shop's with "descacresi" percent added, or those typed for it. Never delete a plan that an order has.
INSERT INTO at_planove (codigo, nome, modalidade, tabpreco, descacresi, descmaxp, descmaxi, descmaxsup, diasprazo,
                        nparcelas, nparcsup, ndiasparc, prefixorec, cc) VALUES
    (1, 'A VISTA',             'V', '0', 0,  10, 10, 30, 0,  1, 1,  0,  'PE', '0'),
    (2, '30 DIAS',             'P', '0', 0,  5,  5,  15, 30, 1, 2,  30, 'CC', '1'),
    (3, 'CREDIARIO EM 3X',     'P', '0', 0,  5,  5,  15, 30, 3, 6,  30, 'CC', '1'),
    (4, 'TABELA A PRAZO',      'P', '1', 10, 5,  5,  15, 30, 6, 10, 30, 'CC', '1'),
    (5, 'ENCOMENDA COM SINAL', 'P', '0', 0,  10, 10, 30, 0,  1, 1,  0,  'PE', '0');

-- What a DAV is for: a quote is valid for ten days, an order refuses customers who are overdue or blocked.
INSERT INTO davop (codigo, nome, tratestoque, bloqvencido, bloqbloqueado, dtvalid, diasvalid) VALUES
    (1, 'ORCAMENTO', 1, '0', '0', '1', 10),
    (2, 'PEDIDO',    3, '1', '1', '0', 0);
-- A bar has one for each table, which the lists of DAVs then name:
-- INSERT INTO davop (codigo, nome, tratestoque, bloqvencido, bloqbloqueado, dtvalid, diasvalid) VALUES
--     (11, 'MESA 1', 1, '0', '0', '0', 0),
--     (12, 'MESA 2', 1, '0', '0', '0', 0);

-- Who holds a debt. 1 is CARTEIRA, for what is sold on account.
INSERT INTO portador (codigo, nome) VALUES (2, 'CHEQUES'), (3, 'CARTOES'), (4, 'BANCO');

-- The store's account for boletos; docs/finance.md tells what each bank needs. Each boleto says by itself when the fine and
-- the interest begin: "instrucao" is for anything else.
INSERT INTO chpagb (codigo, nome, nbanco, agencia, dvagencia, conta, dvconta, infoaux, cedente, carteira, localpag, instrucao)
VALUES (1, 'CONTA COBRANCA', '001', '1234', '3', '56789', '2', '1234567', '567892', '17',
        'PAGAVEL EM QUALQUER BANCO ATE O VENCIMENTO', '');
UPDATE filiais SET bancobol = 1 WHERE codigo = 1;

-- Internal movements, and the users who may enter them; docs/internal-movements.md explains the columns. The second is a
-- return to a supplier with its NF-e, which PIS/COFINS class 2 keeps out of the month's revenue. What goods were to be made
-- from goes back under 5201 or 6201: type that on the note's items (F4). The sixth takes back what was sold by an NF-e that
-- can no longer be cancelled; what the shop itself made comes back under 1201, 2201, 1410 and 2410.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, userchk, nfelancto, piscof, cfoptribe, cfoptribi, cfopste,
                    cfopsti, cst1, cst2, cst3, cst4) VALUES
    (1, 'PERDA',                   'S', 'C', 'F', '1', '1', '0', 0, 0,    0,    0,    0,    '',    '',    '',    ''),
    (2, 'DEVOLUCAO AO FORNECEDOR', 'S', 'C', 'F', '0', '0', '1', 2, 5202, 6202, 5411, 6411, '000', '060', '040', '041'),
    (6, 'DEVOLUCAO DE VENDA',      'E', 'V', 'F', '0', '0', '1', 0, 1202, 2202, 1411, 2411, '000', '060', '040', '041');
-- In the Simples Nacional an invoice has a CSOSN where others have a CST.
UPDATE movint SET cst1 = '900', cst2 = '500', cst3 = '300', cst4 = '400'
WHERE cst1 <> '' AND EXISTS (SELECT FROM filiais WHERE codigo = 1 AND enquadfisco = 1);

-- Goods on their way to another store, and their receipt there, which begins with the import of that shipment (F4).
-- CONDICIONAL lends goods to a customer. Whatever comes back is reversed, line by line, with F3; so is what he keeps, before
-- he buys it.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, fil, moventprereq, vinculosaida) VALUES
    (3, 'REMESSA PARA OUTRA LOJA',   'S', 'C', 'T', '1', '1', '0', '0'),
    (4, 'RECEBIMENTO DE OUTRA LOJA', 'E', 'C', 'F', '0', '1', '1', '1'),
    (5, 'CONDICIONAL',               'S', 'V', 'F', '1', '0', '0', '0');
-- Goods made in sizes; docs/stock-documents.md tells how.
INSERT INTO movint (codigo, nome, movto, preco, status, alterarcusto) VALUES
    (10, 'MATERIAL USADO', 'S', 'C', 'F', '0'), (11, 'PRODUCAO', 'E', 'C', 'F', '1');
-- What is sold only by the box also leaves by the box. A single tile may still break, or come back.
UPDATE movint SET multiplo = '1' WHERE codigo IN (2, 3, 5);

INSERT INTO movintu (codigo, coduser, inserir, estorno) VALUES
    (1, 1, '1', '1'), (1, 2, '1', '0'), (2, 1, '1', '1'), (3, 1, '1', '1'), (5, 1, '1', '1'), (5, 2, '1', '1'),
    (6, 1, '1', '1'), (10, 1, '1', '1'), (11, 1, '1', '1');

SELECT usp_AcertaSequencia(tabela)
FROM unnest('{grade, cor, at_funario, at_planove, davop, portador, chpagb, movint}'::regclass[]) tabela;

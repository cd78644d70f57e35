-- Os cadastros que não têm tela. Uma coluna que não aparece aqui fica com o valor de costume.
-- Só a loja que controla tamanho e cor (o bloco [roupas] de ajustes.txt) usa estes. Calçados: os números em lugar de P, M e G.
INSERT INTO grade (codigo, nome) VALUES (1, 'P'), (2, 'M'), (3, 'G');
INSERT INTO cor (codigo, nome) VALUES (1, 'BRANCO'), (2, 'PRETO');

-- Milhares de peças se acham pela referência do fabricante, pela peça equivalente e pela prateleira: as colunas "codaux1",
-- "similar" e "local" da tabela "estoque". Os nomes das duas últimas estão nas tabelas "similar" e "locais". A primeira
-- precisa de EstCodAux=TRUE, e a última de Est_InfoLoc=TRUE.

-- Por que um produto de CST de PIS 04 a 09 não o paga. O contador tem a lista completa.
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

-- Vendedores, e quem faz serviços: mecânicos, montadores, entregadores.
INSERT INTO at_funario (codigo, nome) VALUES (1, 'CARLOS MENDES'), (2, 'BEATRIZ ROCHA'), (3, 'DIEGO TAVARES');

-- Planos de venda. Os pedidos precisam de um, e o caixa também com o bloco [planos]. "descmaxp" e "descmaxsup" são os maiores
-- descontos, em %, sem um supervisor e com ele. Com o bloco [tabelas], um plano de "tabpreco" '1' tem preços próprios: os da
-- loja mais "descacresi" %, ou os digitados para ele. Nunca apague um plano que um pedido tem.
INSERT INTO at_planove (codigo, nome, modalidade, tabpreco, descacresi, descmaxp, descmaxi, descmaxsup, diasprazo,
                        nparcelas, nparcsup, ndiasparc, prefixorec, cc) VALUES
    (1, 'A VISTA',             'V', '0', 0,  10, 10, 30, 0,  1,  1,  0,  'PE', '0'),
    (2, '30 DIAS',             'P', '0', 0,  5,  5,  15, 30, 1,  2,  30, 'CC', '1'),
    (3, 'CREDIARIO EM 3X',     'P', '0', 0,  5,  5,  15, 30, 3,  6,  30, 'CC', '1'),
    (4, 'TABELA A PRAZO',      'P', '1', 10, 5,  5,  15, 30, 6,  10, 30, 'CC', '1'),
    (5, 'ENCOMENDA COM SINAL', 'P', '0', 0,  10, 10, 30, 0,  1,  1,  0,  'PE', '0'),
    (6, 'CARTAO EM ATE 10X',   'V', '0', 0,  10, 10, 30, 0,  10, 12, 30, 'PE', '0'),
    (7, '7 DIAS',              'P', '0', 0,  5,  5,  15, 7,  1,  2,  7,  'CC', '1');

-- Para que serve um DAV: o orçamento vale dez dias, o pedido recusa o cliente em atraso ou bloqueado.
INSERT INTO davop (codigo, nome, tratestoque, bloqvencido, bloqbloqueado, dtvalid, diasvalid) VALUES
    (1, 'ORCAMENTO', 1, '0', '0', '1', 10),
    (2, 'PEDIDO',    3, '1', '1', '0', 0);
-- Um bar tem um para cada mesa, que as listas de DAV então mostram:
-- INSERT INTO davop (codigo, nome, tratestoque, bloqvencido, bloqbloqueado, dtvalid, diasvalid) VALUES
--     (11, 'MESA 1', 1, '0', '0', '0', 0),
--     (12, 'MESA 2', 1, '0', '0', '0', 0);

-- Com quem está uma dívida. 1 é CARTEIRA, para o fiado.
INSERT INTO portador (codigo, nome) VALUES (2, 'CHEQUES'), (3, 'CARTOES'), (4, 'BANCO');

-- A conta da loja para boletos: "nbanco" é o banco, e "cedente" o código da conta nele. O que cada banco pede:
--     001 Banco do Brasil  "infoaux": o convênio, de 7 dígitos    "carteira" 17, ou 17-019
--     033 Santander        "cedente" de 7 dígitos                 101 ou 102
--     104 Caixa            "cedente" de 6 ou 7 dígitos, e o dígito  RG, ou SR sem registro
--     237 Bradesco         "agencia" e "conta"                    09
--     756 Sicoob           "agencia", e "cedente" com o dígito    1, ou 1/02 numa modalidade que não é a 01
-- Cada boleto já diz quando começam a multa e os juros: "instrucao" é para outra coisa.
INSERT INTO chpagb (codigo, nome, nbanco, agencia, dvagencia, conta, dvconta, infoaux, cedente, carteira, localpag, instrucao)
VALUES (1, 'CONTA COBRANCA', '001', '1234', '3', '56789', '2', '1234567', '567892', '17',
        'PAGAVEL EM QUALQUER BANCO ATE O VENCIMENTO', '');
UPDATE filiais SET bancobol = 1 WHERE codigo = 1;

-- Movimentos internos, e mais abaixo os usuários que os lançam. O segundo é a devolução ao fornecedor, com a sua NF-e: a
-- classe 2 de PIS/COFINS a deixa fora da receita do mês. Matéria-prima volta com 5201 ou 6201: digite-o nos itens da nota
-- (F4). O sexto recebe de volta o que saiu com uma NF-e que já não se cancela; o que a própria loja fez volta com 1201, 2201,
-- 1410 e 2410.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, userchk, nfelancto, piscof, cfoptribe, cfoptribi, cfopste,
                    cfopsti, cst1, cst2, cst3, cst4) VALUES
    (1, 'PERDA',                   'S', 'C', 'F', '1', '1', '0', 0, 0,    0,    0,    0,    '',    '',    '',    ''),
    (2, 'DEVOLUCAO AO FORNECEDOR', 'S', 'C', 'F', '0', '0', '1', 2, 5202, 6202, 5411, 6411, '000', '060', '040', '041'),
    (6, 'DEVOLUCAO DE VENDA',      'E', 'V', 'F', '0', '0', '1', 0, 1202, 2202, 1411, 2411, '000', '060', '040', '041');
-- No Simples Nacional a nota tem um CSOSN onde as outras têm um CST.
UPDATE movint SET cst1 = '900', cst2 = '500', cst3 = '300', cst4 = '400'
WHERE cst1 <> '' AND EXISTS (SELECT FROM filiais WHERE codigo = 1 AND enquadfisco = 1);

-- Mercadoria a caminho de outra loja, e o recebimento lá, que começa pela importação dessa remessa (F4). CONDICIONAL empresta
-- a um cliente. O que volta é estornado, linha por linha, com F3; e o que ele fica também, antes de comprá-lo, ou sairia do
-- estoque duas vezes.
INSERT INTO movint (codigo, nome, movto, preco, status, bloqsemest, fil, moventprereq, vinculosaida) VALUES
    (3, 'REMESSA PARA OUTRA LOJA',                'S', 'C', 'T', '1', '1', '0', '0'),
    (4, 'RECEBIMENTO DE OUTRA LOJA',              'E', 'C', 'F', '0', '1', '1', '1'),
    (5, 'CONDICIONAL (ESTORNAR ANTES DE VENDER)', 'S', 'V', 'F', '1', '0', '0', '0');
-- O que a loja gasta e o que ela faz por tamanhos.
INSERT INTO movint (codigo, nome, movto, preco, status, alterarcusto) VALUES
    (10, 'MATERIAL USADO', 'S', 'C', 'F', '0'), (11, 'PRODUCAO', 'E', 'C', 'F', '1');
-- O que só se vende por caixa também sai por caixa. Um piso sozinho ainda pode quebrar, ou voltar.
UPDATE movint SET multiplo = '1' WHERE codigo IN (2, 3, 5);

-- Quem lança ("inserir") e quem estorna cada movimento. PERDA só aparece para estes usuários; os outros, para todos.
INSERT INTO movintu (codigo, coduser, inserir, estorno) VALUES
    (1, 1, '1', '1'), (1, 2, '1', '0'), (2, 1, '1', '1'), (3, 1, '1', '1'), (5, 1, '1', '1'), (5, 2, '1', '1'),
    (6, 1, '1', '1'), (10, 1, '1', '1'), (11, 1, '1', '1');

SELECT usp_AcertaSequencia(tabela)
FROM unnest('{grade, cor, at_funario, at_planove, davop, portador, chpagb, movint}'::regclass[]) tabela;

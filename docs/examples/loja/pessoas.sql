-- pessoas.csv: customers (C), suppliers (F), carriers (T), representatives (P) and others (O), with each one's city by its
-- IBGE code. A limit of 0 is no limit.
CREATE TEMPORARY TABLE pessoa (codigo integer, tipo text, nome text, cpf_cnpj text, inscricao text, endereco text,
                               numero integer, bairro text, cidade integer, cep text, telefone text, limite text);
\copy pessoa FROM 'pessoas.csv' (FORMAT csv, HEADER, DELIMITER ';')
INSERT INTO cliente (codigo, tpcad, nome, cpfcgc, inscestrg, endereco, numero, bairro, municipio, cep, fone1, limite, codfil)
SELECT codigo, tipo, nome, cpf_cnpj, inscricao, endereco, numero, bairro, cidade, cep, telefone,
       replace(limite, ',', '.')::numeric, 1
FROM pessoa;
SELECT usp_AcertaSequencia('cliente');

-- cartoes.csv: what each card company credits, and after how many days. It is a person of pessoas.csv too. When the company
-- changes, add rows: the old sales keep theirs.
CREATE TEMPORARY TABLE cartao (codigo integer, nome text, administradora integer, tipo text, dias integer, taxa text,
                               taxa_parcelado text);
\copy cartao FROM 'cartoes.csv' (FORMAT csv, HEADER, DELIMITER ';')
INSERT INTO admc (codigo, nome, resp, op, ndias, taxa, taxap)
SELECT codigo, nome, administradora, tipo, dias, replace(taxa, ',', '.')::numeric, replace(taxa_parcelado, ',', '.')::numeric
FROM cartao;
SELECT usp_AcertaSequencia('admc');

-- dividas.csv: what customers still owe from before. A document is two letters and a number.
CREATE TEMPORARY TABLE divida (cliente integer, documento text, parcela integer, vencimento text, valor text);
\copy divida FROM 'dividas.csv' (FORMAT csv, HEADER, DELIMITER ';')
INSERT INTO receber (codigo, docto, parcela, resp, vencto, valor, valorab, portador, useratu, codfil)
SELECT usp_PegaNumero('RECEBER'), documento, parcela, cliente, to_date(vencimento, 'DD/MM/YYYY'), v, v, 1, 1, 1
FROM divida, LATERAL (SELECT replace(valor, ',', '.')::numeric) quantia (v);

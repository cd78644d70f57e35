-- The management ledger's accounts and cost centres. An account with sub-accounts takes no entries. A day file starts from
-- an account that begins with "1." and has a "movto", D or C. CHEQUES is for settling a cheque that the office took: with
-- VENDAS, that sale would count twice.
INSERT INTO gr_placon (codigo, conta, nome, movto, atalho) VALUES
    (1, '1.00.00.00.00', 'ATIVO', '', ''), (2, '1.01.00.00.00', 'DISPONIVEL', '', ''),
    (3, '1.01.01.00.00', 'CAIXA', 'D', ''), (4, '1.01.02.00.00', 'BANCO', 'D', ''),
    (5, '2.01.00.00.00', 'FORNECEDORES', 'D', ''), (6, '3.01.00.00.00', 'VENDAS', 'C', ''),
    (7, '3.02.00.00.00', 'ENCARGOS', 'C', 'J'), (8, '3.03.00.00.00', 'ATRASO', 'C', 'M'),
    (9, '1.01.03.00.00', 'CHEQUES', 'D', '');
INSERT INTO gr_cntcusto (codigo, nome) VALUES (1, 'LOJA');

-- As contas e os centros de custo do livro gerencial. Uma conta que tem outras abaixo de si não recebe lançamentos. O arquivo de
-- um dia parte de uma conta que começa com "1." e tem "movto", D ou C. CHEQUES é para dar baixa num cheque que o escritório
-- recebeu: em VENDAS, essa venda contaria duas vezes.
INSERT INTO gr_placon (codigo, conta, nome, movto, atalho) VALUES
    (1, '1.00.00.00.00', 'ATIVO', '', ''), (2, '1.01.00.00.00', 'DISPONIVEL', '', ''),
    (3, '1.01.01.00.00', 'CAIXA', 'D', ''), (4, '1.01.02.00.00', 'BANCO', 'D', ''),
    (5, '2.01.00.00.00', 'FORNECEDORES', 'D', ''), (6, '3.01.00.00.00', 'VENDAS', 'C', ''),
    (7, '3.02.00.00.00', 'ENCARGOS', 'C', 'J'), (8, '3.03.00.00.00', 'ATRASO', 'C', 'M'),
    (9, '1.01.03.00.00', 'CHEQUES', 'D', '');
INSERT INTO gr_cntcusto (codigo, nome) VALUES (1, 'LOJA');

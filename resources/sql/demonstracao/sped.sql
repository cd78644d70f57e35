-- What the accountant's files need: accounts for purchases and sales, and the nature of each untaxed revenue.
INSERT INTO fisco_planocontacontabil (codigo, nome, data, nivel, natureza, operacaoref) VALUES
    (1101, 'MERCADORIAS PARA REVENDA', '2019-01-01', 4, 1, '01'),
    (3101, 'VENDAS DE MERCADORIAS',    '2019-01-01', 4, 4, '50');

UPDATE estoque e
SET natrecpiscof = CASE p.saida || '-' || left(e.codncm, 2)
                       WHEN '04-33' THEN 202
                       WHEN '06-10' THEN 105
                       WHEN '06-11' THEN 105
                       WHEN '06-07' THEN 116
                       WHEN '06-08' THEN 116
                       WHEN '06-09' THEN 121
                       ELSE CASE e.codncm WHEN '22030000' THEN 423 ELSE 999 END
                   END
FROM piscof p
WHERE p.codigo = e.piscof AND p.saida BETWEEN '04' AND '09';

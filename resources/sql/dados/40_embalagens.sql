-- Until version 3 a package kept the store's price of the day when it was saved. At that price it has none of its own.
UPDATE estcodemb m SET venda = NULL
WHERE m.venda = (SELECT venda FROM function_estoque_auxiliar(m.codfil) WHERE codigo = m.codprod)
  AND coalesce((SELECT valor FROM flagdb WHERE nome = 'VERSAO'), '0') IN ('0', '1', '2');

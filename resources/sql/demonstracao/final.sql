SELECT usp_AcertaSequencia(tabela)
FROM unnest('{filiais, usuario, at_funario, at_planove, davop, portador, chpagb, admc, clisegto, cliente, clidep,
              grupo, subgrupo, estoque, estlote, grade, cor}'::regclass[]) tabela;

-- Without statistics the first searches of a large shop would ignore its indexes.
ANALYZE estoque, estcod, estqt, razaloja;

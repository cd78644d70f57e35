\ir ../../resources/layouts/exemplos.sql
UPDATE etiq_cad SET impressora = 'etiquetas.prn' WHERE impressora = 'LPT1';

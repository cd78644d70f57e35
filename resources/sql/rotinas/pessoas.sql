-- A person with the segment and the city. A payment flag is null for a person without a segment.
CREATE OR REPLACE FUNCTION usp_SeekPessoa(p_codigo integer)
RETURNS TABLE (codigo integer, nome text, endereco text, numero integer, complem text, bairro text, cidade text,
               ibge integer, uf text, cep text, fone1 text, fone2 text, fax text, email text, cpfcgc text,
               inscestrg text, nascimento date, sexo text, conjuge text, pai text, mae text, emprego text, fonemp text,
               posicao text, limite numeric, renda numeric, cadastro timestamp, spc date, segto integer,
               segtonome text, cc text, ch text, tk text, descvnd numeric, vmindesc numeric, carenciadt integer,
               fantasia text, tpcad text, site text, contato text, codfil integer)
LANGUAGE sql STABLE AS $$
    SELECT c.codigo, c.nome, c.endereco, c.numero, c.complem, c.bairro, m.nome, m.ibge, m.uf, c.cep, c.fone1, c.fone2,
           c.fax, c.email, c.cpfcgc, c.inscestrg, c.nascimento, c.sexo, c.conjuge, c.pai, c.mae, c.emprego, c.fonemp,
           c.posicao, c.limite, c.renda, c.cadastro, c.spc, t.codigo, t.nome, t.cc, t.ch, t.tk, t.descvnd, t.vmindesc,
           t.carenciadt, c.fantasia, c.tpcad, c.site, c.contato, c.codfil
    FROM cliente c
    LEFT JOIN clisegto t ON t.codigo = c.segto
    LEFT JOIN cidades m ON m.codigo = c.municipio
    WHERE c.codigo = p_codigo
$$;

-- How many other people hold that CPF or CNPJ.
CREATE OR REPLACE FUNCTION usp_ChecaDuplicidadeCliente(p_codigo integer, p_cpfcgc text) RETURNS integer
LANGUAGE sql STABLE AS $$
    SELECT count(*) FROM cliente WHERE cpfcgc = p_cpfcgc AND codigo <> p_codigo
$$;

-- A customer's dependants: with 'S' the released ones by name, otherwise all, oldest first.
CREATE OR REPLACE FUNCTION usp_CliDep(p_resp integer, p_liberados text) RETURNS SETOF clidep
LANGUAGE sql STABLE AS $$
    SELECT * FROM clidep
    WHERE resp = p_resp AND (p_liberados <> 'S' OR liberado = 'S')
    ORDER BY CASE WHEN p_liberados = 'S' THEN nome END, cadastro, codigo
$$;

CREATE OR REPLACE FUNCTION usp_CliRefcia(p_resp integer) RETURNS SETOF cliref
LANGUAGE sql STABLE AS $$
    SELECT * FROM cliref WHERE resp = p_resp ORDER BY tipo, nome, codigo
$$;

-- The next number of a named sequence; an unknown name starts at 1.
-- The counter stays locked until the caller's transaction ends, and a rollback gives the number back.
CREATE OR REPLACE FUNCTION usp_PegaNumero(p_nome text) RETURNS integer
LANGUAGE plpgsql AS $$
DECLARE
    numero integer;
BEGIN
    INSERT INTO sequencia AS s (nome, valor) VALUES (upper(trim(p_nome)), 1)
    ON CONFLICT (nome) DO UPDATE SET valor = s.valor + 1
    RETURNING s.valor INTO numero;
    RETURN numero;
END
$$;

-- Moves the sequence named after a table past the rows that were loaded with their own codes. It never moves back,
-- and it does not count 999999, which is reserved.
CREATE OR REPLACE FUNCTION usp_AcertaSequencia(p_tabela regclass) RETURNS void
LANGUAGE plpgsql AS $$
DECLARE
    ultimo integer;
BEGIN
    EXECUTE format('SELECT coalesce(max(codigo), 0) FROM %s WHERE codigo <> 999999', p_tabela) INTO ultimo;
    INSERT INTO sequencia AS s (nome, valor)
    SELECT upper(relname), ultimo FROM pg_class WHERE oid = p_tabela
    ON CONFLICT (nome) DO UPDATE SET valor = excluded.valor WHERE s.valor < excluded.valor;
END
$$;

-- Locks a sequence as drawing from it does, without using a number up.
CREATE OR REPLACE FUNCTION usp_TravaSequencia(p_nome text) RETURNS void
LANGUAGE sql AS $$
    INSERT INTO sequencia AS s (nome, valor) VALUES (upper(trim(p_nome)), 0)
    ON CONFLICT (nome) DO UPDATE SET valor = s.valor
$$;

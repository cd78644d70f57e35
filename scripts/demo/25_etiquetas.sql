\ir ../../resources/layouts/exemplos.sql

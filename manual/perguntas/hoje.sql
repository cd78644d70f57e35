-- Lido pelos outros arquivos: o dia de hoje, e respostas sem pausa.
\set QUIET on
\set ON_ERROR_STOP on
\pset pager off
SET datestyle = 'ISO, DMY';
SET jit = off;
SELECT clock_timestamp()::date AS hoje \gset

-- Lido pelos outros arquivos: o dia de hoje, e respostas sem pausa.
\set QUIET on
\set ON_ERROR_STOP on
\set SHOW_CONTEXT never
\pset pager off
SET datestyle = 'ISO, DMY';
SET jit = off;
SET work_mem = '64MB';
SELECT clock_timestamp()::date AS hoje \gset

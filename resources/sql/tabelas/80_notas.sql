-- NF-e invoices and NFC-e outcomes.

-- The latest NFC-e outcome of each sale.
CREATE TABLE eventos_nfce (
    codvnd   integer      DEFAULT 0,
    codfil   integer      DEFAULT 0,
    ambiente varchar(1)   DEFAULT '', -- H homologation, P production
    chave    varchar(44)  DEFAULT '',
    numero   integer      NOT NULL DEFAULT 0,
    serie    integer      NOT NULL DEFAULT 0,
    datahora timestamp(0) DEFAULT localtimestamp,
    nprot    varchar(18)  DEFAULT '',
    cstat    varchar(3)   DEFAULT '', -- 000 contingency
    xmotivo  text         DEFAULT '',
    registro varchar(1)   DEFAULT '', -- V issued, C cancelled, I voided
    coduser  integer      DEFAULT 0
);
CREATE INDEX eventos_nfce_codvnd_idx ON eventos_nfce (codvnd);
CREATE INDEX eventos_nfce_numero_serie_idx ON eventos_nfce (numero, serie);
CREATE INDEX eventos_nfce_codfil_serie_numero_idx ON eventos_nfce (codfil, serie, numero); -- a till asks it at each sale
CREATE INDEX eventos_nfce_chave_idx ON eventos_nfce (chave);
CREATE INDEX eventos_nfce_datahora_idx ON eventos_nfce (datahora);
-- The few that wait: those never sent, and those refused.
CREATE INDEX eventos_nfce_pendentes_idx ON eventos_nfce (codvnd)
    WHERE coalesce(cstat, '') IN ('', '000') OR xmotivo ~* '^rejei[cçÇ][aãÃ]o';
CREATE INDEX eventos_nfce_ensaio_idx ON eventos_nfce (codfil) WHERE ambiente = 'H'; -- the few trial ones

-- Invoices.
CREATE TABLE fc_nf (
    codigo                integer       PRIMARY KEY,
    modelo                varchar(2)    NOT NULL DEFAULT '55',
    serie                 varchar(3)    DEFAULT '',
    numero                integer       NOT NULL DEFAULT 0,
    operacao              varchar(2)    NOT NULL DEFAULT 'SA', -- EN entry, SA exit
    natureza              varchar(60)   DEFAULT '',
    posicao               varchar(1)    NOT NULL DEFAULT 'F',  -- F finished, C cancelled
    emissao               timestamp(0)  DEFAULT localtimestamp,
    dtsaida               timestamp(0),
    resp                  integer       DEFAULT 0,
    uf                    varchar(2)    DEFAULT '',
    contribuinte          varchar(1),                          -- "1" when its buyer was one; null in an older note
    crt                   varchar(1)    DEFAULT '',            -- the store's tax regime
    fpagto                varchar(1)    DEFAULT '',            -- 1 cash, 2 instalments
    totitens              numeric(18,4) NOT NULL DEFAULT 0,
    desconto              numeric(18,4) NOT NULL DEFAULT 0,
    frete                 numeric(18,4) NOT NULL DEFAULT 0,
    seguro                numeric(18,4) NOT NULL DEFAULT 0,
    outros                numeric(18,4) NOT NULL DEFAULT 0,
    ipi                   numeric(18,4) NOT NULL DEFAULT 0,
    bicms                 numeric(18,4) NOT NULL DEFAULT 0,
    vicms                 numeric(18,4) NOT NULL DEFAULT 0,
    bsubst                numeric(18,4) NOT NULL DEFAULT 0,
    vsubst                numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcp                numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcpst              numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcpstret           numeric(18,4) NOT NULL DEFAULT 0,
    vl_icmsdeson          numeric(18,4) NOT NULL DEFAULT 0,
    totnf                 numeric(18,4) NOT NULL DEFAULT 0,
    transport             integer       DEFAULT 0,
    transport_mode        varchar(1)    DEFAULT '',            -- who pays the freight, as the invoice says
    transportplaca        varchar(10)   DEFAULT '',
    transportuf           varchar(2)    DEFAULT '',
    transportrntc         varchar(20)   DEFAULT '',
    nfe_vol               integer       DEFAULT 0,
    nfe_esp               varchar(60)   DEFAULT '',
    nfe_marca             varchar(60)   DEFAULT '',
    nfe_numeracao         varchar(60)   DEFAULT '',
    pesob                 numeric(18,4) NOT NULL DEFAULT 0,
    pesol                 numeric(18,4) NOT NULL DEFAULT 0,
    obsf                  varchar(2000) DEFAULT '',
    obsc                  varchar(5000) DEFAULT '',
    flag_ocultarfatura    varchar(1)    NOT NULL DEFAULT '0',
    flag_ocultar_tributos varchar(1)    NOT NULL DEFAULT '0',
    nfe_sit               varchar(1),                          -- A, C, I, D or R; null until sent
    ambiente              varchar(1),                          -- sent to: H homologation, otherwise production
    nfe_key               varchar(44),
    nfe_lot               bigint,
    nfe_rec               varchar(15),
    nfe_protid            varchar(20),
    codecf                integer       DEFAULT 0,
    coduser               integer       DEFAULT 0,
    codfil                integer       DEFAULT 0,
    dtstatus              timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX fc_nf_emissao_idx ON fc_nf (emissao);
CREATE INDEX fc_nf_numero_idx ON fc_nf (numero);
CREATE INDEX fc_nf_resp_idx ON fc_nf (resp);
CREATE INDEX fc_nf_nfe_key_idx ON fc_nf (nfe_key);
CREATE INDEX fc_nf_ensaio_idx ON fc_nf (codfil) WHERE ambiente = 'H'; -- the few trial ones

-- Items of an invoice.
CREATE TABLE fc_nfi (
    id               integer       GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY, -- gives the items their order
    codigo           integer       NOT NULL REFERENCES fc_nf DEFERRABLE INITIALLY DEFERRED,
    codprod          integer       NOT NULL,
    eannf            varchar(80)   DEFAULT '',                     -- the package's barcode
    fatorean         numeric(18,4),                                -- and its units; null in an older row
    desccomp         varchar(250)  DEFAULT '',
    un               varchar(6)    DEFAULT '',
    quant            numeric(18,4) NOT NULL DEFAULT 0,
    unitario         numeric(18,4) NOT NULL DEFAULT 0,
    descto           numeric(18,4) NOT NULL DEFAULT 0,
    seguro           numeric(18,4) NOT NULL DEFAULT 0,
    frete            numeric(18,4) NOT NULL DEFAULT 0,
    outros           numeric(18,4) NOT NULL DEFAULT 0,
    pesob            numeric(18,4) NOT NULL DEFAULT 0,
    pesol            numeric(18,4) NOT NULL DEFAULT 0,
    cfop             integer       DEFAULT 0,
    cst              varchar(3)    DEFAULT '',
    bicms            numeric(18,4) NOT NULL DEFAULT 0,
    aicms            numeric(12,4) NOT NULL DEFAULT 0,
    reducbc          numeric(12,4) NOT NULL DEFAULT 0,
    percdiferimento  numeric(12,4) NOT NULL DEFAULT 0,
    valordiferimento numeric(18,4) NOT NULL DEFAULT 0,
    valor_icmsdeson  numeric(18,4) NOT NULL DEFAULT 0,
    motivo_deson     varchar(2)    DEFAULT '',
    mvast            numeric(12,4) NOT NULL DEFAULT 0,
    msubst           numeric(12,4) NOT NULL DEFAULT 0,
    pst              numeric(12,4) NOT NULL DEFAULT 0,
    bst              numeric(18,4) NOT NULL DEFAULT 0,
    vst              numeric(18,4) NOT NULL DEFAULT 0,
    bstant           numeric(18,4) NOT NULL DEFAULT 0,
    vstant           numeric(18,4) NOT NULL DEFAULT 0,
    icmsstdest       numeric(18,4) NOT NULL DEFAULT 0,
    aliq_fcp         numeric(12,4) NOT NULL DEFAULT 0,
    base_fcp         numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcp           numeric(18,4) NOT NULL DEFAULT 0,
    aliq_fcpst       numeric(12,4) NOT NULL DEFAULT 0,
    base_fcpst       numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcpst         numeric(18,4) NOT NULL DEFAULT 0,
    aliq_fcpstret    numeric(12,4) NOT NULL DEFAULT 0,
    base_fcpstret    numeric(18,4) NOT NULL DEFAULT 0,
    vl_fcpstret      numeric(18,4) NOT NULL DEFAULT 0,
    ipitribut        varchar(2)    DEFAULT '',
    calcipi          varchar(1)    DEFAULT '',                     -- P by rate, V per unit
    baseipi          numeric(18,4) NOT NULL DEFAULT 0,
    aliqipi          numeric(12,4) NOT NULL DEFAULT 0,
    ipi              numeric(12,4) NOT NULL DEFAULT 0,
    vipi             numeric(18,4) NOT NULL DEFAULT 0,
    codpiscof        integer       DEFAULT 0,
    cstpis           varchar(2)    DEFAULT '',
    basepis          numeric(18,4) NOT NULL DEFAULT 0,
    aliqpis          numeric(12,4) NOT NULL DEFAULT 0,
    cstcofins        varchar(2)    DEFAULT '',
    basecofins       numeric(18,4) NOT NULL DEFAULT 0,
    aliqcofins       numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX fc_nfi_codigo_idx ON fc_nfi (codigo);
CREATE INDEX fc_nfi_codprod_codigo_idx ON fc_nfi (codprod, codigo);
DROP INDEX IF EXISTS public.fc_nfi_codprod_idx; -- the one above serves its searches too

-- The movements an invoice documents.
CREATE TABLE fc_nfref (
    codnf  integer    NOT NULL,
    codvnd integer    NOT NULL,
    tipo   varchar(1) NOT NULL DEFAULT 'V' -- V sale, D return, F return to a supplier, M internal movement
);
CREATE INDEX fc_nfref_codnf_idx ON fc_nfref (codnf);
CREATE INDEX fc_nfref_codvnd_idx ON fc_nfref (codvnd);

-- Operations an invoice can stand for.
CREATE TABLE fc_nfop (
    codigo    integer     PRIMARY KEY,
    descricao varchar(40) NOT NULL DEFAULT '',
    cfop1     integer     DEFAULT 0,
    cfop2     integer     DEFAULT 0
);

-- An operation's CFOP by tax situation.
CREATE TABLE fc_nfopi (
    codigo integer    NOT NULL,
    seq    integer    NOT NULL DEFAULT 0,
    cst    varchar(3) DEFAULT '',
    csosn  varchar(3) DEFAULT '',
    cfop1  integer    DEFAULT 0,
    cfop2  integer    DEFAULT 0
);
CREATE INDEX fc_nfopi_codigo_idx ON fc_nfopi (codigo);

-- Correction letters.
CREATE TABLE fc_cce (
    codnf     integer       NOT NULL,
    lote      integer       DEFAULT 0,
    tpamb     varchar(1)    DEFAULT '', -- 1 production, 2 trial
    dhevento  timestamp(0)  DEFAULT localtimestamp,
    xcorrecao varchar(1000) DEFAULT '',
    nprot     varchar(20)   DEFAULT '',
    coduser   integer       DEFAULT 0
);
CREATE INDEX fc_cce_codnf_idx ON fc_cce (codnf);

-- Invoices listed on a freight manifest.
CREATE TABLE fc_mdfe_nfs (
    codnf   integer NOT NULL,
    codmdfe integer NOT NULL
);
CREATE INDEX fc_mdfe_nfs_codnf_idx ON fc_mdfe_nfs (codnf);

-- Products, their codes, prices and taxes.

-- Product groups.
CREATE TABLE grupo (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Product subgroups.
CREATE TABLE subgrupo (
    codigo      integer       PRIMARY KEY,
    nome        varchar(40)   NOT NULL DEFAULT '',
    grupo       integer       DEFAULT 0,
    qntint      varchar(1)    NOT NULL DEFAULT '0', -- sold in whole quantities only
    descmaxitem numeric(12,4) NOT NULL DEFAULT 0
);

-- Articles.
CREATE TABLE artigo (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Product lines.
CREATE TABLE linha (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Collections.
CREATE TABLE colecao (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Shelves.
CREATE TABLE locais (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Groups of products that share a price. The name is a reserved word: always quote it.
CREATE TABLE "similar" (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Sizes.
CREATE TABLE grade (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Colours.
CREATE TABLE cor (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Indexes that prices can follow.
CREATE TABLE indexador (
    codigo integer       PRIMARY KEY,
    nome   varchar(40)   NOT NULL DEFAULT '',
    valor  numeric(18,4) NOT NULL DEFAULT 0,
    pesol  varchar(1)    NOT NULL DEFAULT '0' -- applies to the net weight
);

-- Products and services.
CREATE TABLE estoque (
    codigo           integer       PRIMARY KEY,
    nome             varchar(120)  NOT NULL DEFAULT '',
    descresumo       varchar(60)   DEFAULT '',
    desccomp         varchar(250)  DEFAULT '',
    un               varchar(6)    NOT NULL DEFAULT 'UN', -- SE marks a service
    tipo             varchar(2)    NOT NULL DEFAULT '00', -- SPED item type; 07, 08 and 09 keep no stock
    situacao         varchar(1)    NOT NULL DEFAULT 'A',  -- A active, I inactive
    situacaocompra   varchar(1)    NOT NULL DEFAULT 'A',  -- I barred from purchase
    codaux1          varchar(15)   DEFAULT '',
    codaux2          varchar(15)   DEFAULT '',
    codaux3          varchar(15)   DEFAULT '',
    subgrupo         integer       DEFAULT 0,
    artigo           integer       DEFAULT 0,
    linha            integer       DEFAULT 0,
    colecao          integer       DEFAULT 0,
    local            integer       DEFAULT 0,             -- locais
    "similar"        integer,
    fornec           integer       DEFAULT 0,             -- cliente
    fabric           integer       DEFAULT 0,             -- cliente
    obs              integer       DEFAULT 0,             -- obs
    selink           integer       DEFAULT 0,             -- the service sold with it
    emblink          varchar(20)   DEFAULT '',
    lote             varchar(1)    NOT NULL DEFAULT '0',  -- kept by lot
    balanca          varchar(1)    NOT NULL DEFAULT '0',  -- weighed
    balancaval       integer       NOT NULL DEFAULT 0,    -- days of shelf life
    flag_comparapeso varchar(1)    NOT NULL DEFAULT '0',
    pesol            numeric(18,4) NOT NULL DEFAULT 0,
    pesob            numeric(18,4) NOT NULL DEFAULT 0,
    quantm           numeric(18,4) NOT NULL DEFAULT 0,
    quantmax         numeric(18,4) NOT NULL DEFAULT 0,
    multiplo         numeric(18,4) NOT NULL DEFAULT 0,
    fatorc           numeric(18,4) NOT NULL DEFAULT 1,    -- stock units in a purchase unit
    tpconsumo        integer       NOT NULL DEFAULT 0,
    prodweb          varchar(1)    NOT NULL DEFAULT '0',
    chkfunariovnd    varchar(1)    NOT NULL DEFAULT '0',
    curva_abc        varchar(1)    DEFAULT '',
    cesta_basica     varchar(1)    NOT NULL DEFAULT '0',
    venda            numeric(18,4) NOT NULL DEFAULT 0,
    ultvenda         numeric(18,4) NOT NULL DEFAULT 0,    -- the price before the last change
    usrultvnd        integer       DEFAULT 0,
    dtultvnd         timestamp(0),                        -- when the price last changed
    custo            numeric(18,4) NOT NULL DEFAULT 0,
    custoant         numeric(18,4) NOT NULL DEFAULT 0,
    lucro            numeric(12,4) NOT NULL DEFAULT 0,
    custofixo        numeric(12,4) NOT NULL DEFAULT 0,
    indexador        integer       DEFAULT 0,
    varcompra        numeric(12,4) NOT NULL DEFAULT 0,
    fatorcusto       numeric(18,4) NOT NULL DEFAULT 0,
    descitem         varchar(1)    NOT NULL DEFAULT '1',  -- accepts an item discount
    descplano        varchar(1)    NOT NULL DEFAULT '1',  -- follows the rate of the sale plan
    comissionado     varchar(1)    NOT NULL DEFAULT '1',
    comissao         numeric(12,4) NOT NULL DEFAULT 0,
    promocv          numeric(18,4) NOT NULL DEFAULT 0,
    promocdt1        timestamp(0),
    promocdt2        timestamp(0),
    promocsinc       varchar(1)    NOT NULL DEFAULT '0',
    icms_sai         varchar(1)    NOT NULL DEFAULT 'T',  -- T taxed, I exempt, N not taxed, F substituted
    aliquota         integer       DEFAULT 0,             -- aliquota
    icmreduc         numeric(12,4) NOT NULL DEFAULT 0,
    mrgsubst         numeric(12,4) NOT NULL DEFAULT 0,
    ipi              numeric(12,4) NOT NULL DEFAULT 0,
    origem           varchar(1)    NOT NULL DEFAULT '0',
    codncm           varchar(8)    DEFAULT '',
    codcest          varchar(7)    DEFAULT '',
    estgen           integer       DEFAULT 0,
    piscof           integer       DEFAULT 0,             -- piscof
    natrecpiscof     integer       DEFAULT 0,
    codigotribut     text          DEFAULT '',
    planocontaent    integer       DEFAULT 0,
    planocontasaida  integer       DEFAULT 0,
    iat              varchar(1)    NOT NULL DEFAULT 'A',  -- A rounds, T truncates
    ippt             varchar(1)    NOT NULL DEFAULT 'T',  -- P own production, T third party
    codanp           varchar(9)    DEFAULT '',
    descanp          varchar(95)   DEFAULT '',
    vlpart           numeric(18,4) NOT NULL DEFAULT 0,
    pglp             numeric(12,4) NOT NULL DEFAULT 0,
    pgnn             numeric(12,4) NOT NULL DEFAULT 0,
    pgni             numeric(12,4) NOT NULL DEFAULT 0,
    dtultve          timestamp(0),                        -- last sale
    dtultco          timestamp(0),                        -- last purchase
    dtultbalanco     timestamp(0),
    cadastro         timestamp(0)  DEFAULT localtimestamp,
    alterado         timestamp(0),
    useratu          integer       DEFAULT 0,
    codfil_aux       integer       DEFAULT 0,
    assinatura       text          DEFAULT '',            -- check code
    busca            text          GENERATED ALWAYS AS (sem_acento(nome)) STORED -- the name, to search and sort by
);
CREATE INDEX estoque_busca_idx ON estoque (busca);                             -- lists by name
CREATE INDEX estoque_busca_comeco_idx ON estoque (busca text_pattern_ops);     -- what a name begins with
CREATE INDEX estoque_busca_trgm_idx ON estoque USING gin (busca gin_trgm_ops); -- what it holds
DROP INDEX IF EXISTS public.estoque_nome_idx, public.estoque_nome_prefixo_idx, public.estoque_nome_trgm_idx;
CREATE INDEX estoque_subgrupo_idx ON estoque (subgrupo);
CREATE INDEX estoque_similar_idx ON estoque ("similar");
CREATE INDEX estoque_fabric_idx ON estoque (fabric);
CREATE INDEX estoque_fornec_idx ON estoque (fornec);
CREATE INDEX estoque_codaux1_idx ON estoque (upper(codaux1) text_pattern_ops);
CREATE INDEX estoque_codaux2_idx ON estoque (upper(codaux2) text_pattern_ops);
CREATE INDEX estoque_codaux3_idx ON estoque (upper(codaux3) text_pattern_ops);

-- A store's own values for a product; null leaves the product's. See function_estoque_auxiliar.
CREATE TABLE estoque_aux (
    codigo    integer       NOT NULL,
    codfil    integer       NOT NULL,
    venda     numeric(18,4),
    ultvenda  numeric(18,4),
    usrultvnd integer,
    dtultvnd  timestamp(0),
    custo     numeric(18,4),
    custoant  numeric(18,4),
    lucro     numeric(12,4),
    custofixo numeric(12,4),
    fatorc    numeric(18,4),
    icms_sai  varchar(1), -- T taxed, I exempt, N not taxed, F substituted
    aliquota  integer,    -- aliquota
    dtultve   timestamp(0),
    dtultco   timestamp(0),
    PRIMARY KEY (codigo, codfil)
);

-- Who created each product.
CREATE TABLE estinc (
    codigo  integer PRIMARY KEY,
    coduser integer DEFAULT 0
);

-- Barcodes of products and of their packages. A value that begins with F is a supplier's own code.
CREATE TABLE estcod (
    codigo            integer       NOT NULL,             -- estoque
    ean               varchar(80)   NOT NULL,
    obs               varchar(20)   DEFAULT '',
    un                varchar(6),                         -- the package's unit; null for the product's own
    fator             numeric(18,4) DEFAULT 1,            -- units in the package
    difvenda          numeric(12,4) NOT NULL DEFAULT 0,   -- percent added to the package's price
    inativo           varchar(1)    NOT NULL DEFAULT '0', -- not offered in orders
    emb_inativarcaixa varchar(1)    NOT NULL DEFAULT '0'  -- not offered at the till
);
CREATE INDEX estcod_codigo_idx ON estcod (codigo);
CREATE INDEX estcod_ean_idx ON estcod (ean);

-- A store's own price for a package.
CREATE TABLE estcodemb (
    ean      varchar(80)   NOT NULL,
    codfil   integer       NOT NULL,
    codprod  integer       DEFAULT 0,
    venda    numeric(18,4),
    difvenda numeric(12,4),
    PRIMARY KEY (ean, codfil)
);
CREATE INDEX estcodemb_codprod_idx ON estcodemb (codprod);

-- Packaging that finished goods are sold in.
CREATE TABLE embalagem (
    codigo    integer       PRIMARY KEY,
    nome      varchar(40)   NOT NULL DEFAULT '',
    codprod   integer       DEFAULT 0, -- the packaging as a product
    fatorprod numeric(18,4) NOT NULL DEFAULT 0,
    quant     numeric(18,4) NOT NULL DEFAULT 0,
    emblink   varchar(20)   DEFAULT '' -- blank serves any product
);

-- A product's invoice taxes and production data.
CREATE TABLE estout (
    codigo       integer       PRIMARY KEY,
    rendprod     numeric(18,4) NOT NULL DEFAULT 0,
    custoprod_op numeric(18,4) NOT NULL DEFAULT 0,
    cst          varchar(3)    DEFAULT '',
    cfop         integer       DEFAULT 0,  -- last three digits, other states
    cfop_uf      integer       DEFAULT 0,  -- last three digits, own state
    cstipi       varchar(2)    DEFAULT '',
    calcipi      varchar(1)    DEFAULT '', -- P by rate, V per unit
    aliqipi      numeric(12,4) NOT NULL DEFAULT 0,
    icmaliq      numeric(12,4) NOT NULL DEFAULT 0,
    icmreduc     numeric(12,4) NOT NULL DEFAULT 0,
    mvast        numeric(12,4) NOT NULL DEFAULT 0
);

-- A product's CFOP and taxes on wholesale invoices.
CREATE TABLE estcfop (
    codigo          integer       NOT NULL,
    codfil          integer,                 -- null serves every store
    cfoptribe       integer       DEFAULT 0,
    cfopste         integer       DEFAULT 0,
    cfoptribi       integer       DEFAULT 0,
    cfopsti         integer       DEFAULT 0,
    cst             varchar(3)    DEFAULT '',
    csosn           varchar(3)    DEFAULT '',
    cstipi          varchar(2)    DEFAULT '',
    cstpiscof       integer       DEFAULT 0, -- piscof
    aliqicms        integer       DEFAULT 0, -- aliquota
    aliqicmscrt1    integer       DEFAULT 0, -- aliquota, under Simples Nacional
    mvast           numeric(12,4) NOT NULL DEFAULT 0,
    percdiferimento numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX estcfop_codigo_idx ON estcfop (codigo);

-- A product's taxes by destination state.
CREATE TABLE esticmsinteruf (
    codigo   integer       NOT NULL,
    uf       varchar(2)    NOT NULL,
    codfil   integer, -- null serves every store
    aliqicms numeric(12,4) NOT NULL DEFAULT 0,
    aliqfcp  numeric(12,4) NOT NULL DEFAULT 0,
    mvast    numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX esticmsinteruf_codigo_uf_idx ON esticmsinteruf (codigo, uf);

-- Conditions a product is sold in, each with a percentage over its price.
CREATE TABLE estsit (
    codigo   integer       NOT NULL,
    nome     varchar(40)   NOT NULL DEFAULT '',
    fatorvnd numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX estsit_codigo_idx ON estsit (codigo);

-- The last value each user set for a product.
CREATE TABLE estarq (
    codprod    integer       NOT NULL,
    flagop     varchar(1)    NOT NULL, -- P promotion, V price, C cost, O one field
    valor      numeric(18,4) NOT NULL DEFAULT 0,
    dt1        timestamp(0),
    dt2        timestamp(0),
    campo      varchar(40),
    valorcampo text,
    coduser    integer       DEFAULT 0,
    dtstatus   timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX estarq_codprod_idx ON estarq (codprod);

-- A product's own price in a price table.
CREATE TABLE at_preco (
    codprod    integer       NOT NULL,
    planove    integer       NOT NULL,
    venda      numeric(18,4) NOT NULL DEFAULT 0, -- 0 follows the table's rate
    promocv    numeric(18,4) NOT NULL DEFAULT 0,
    promocdt1  timestamp(0),
    promocdt2  timestamp(0),
    promocsinc varchar(1)    NOT NULL DEFAULT '0',
    PRIMARY KEY (codprod, planove)
);

-- Promotions.
CREATE TABLE ipromoc (
    codprod     integer       NOT NULL,
    codfil      integer       DEFAULT 0,
    promocv     numeric(18,4) NOT NULL DEFAULT 0,
    data1       timestamp(0),
    data2       timestamp(0),
    quant       numeric(18,4) NOT NULL DEFAULT 0,
    quantvnd    numeric(18,4) NOT NULL DEFAULT 0,
    flag_promo  integer       NOT NULL DEFAULT 0, -- 1 advertises it on the DAV
    cod_atpreco integer       DEFAULT 0, -- the plan that it was typed for; 0 the shop's own
    dtlancto    timestamp(0)  DEFAULT localtimestamp,
    coduser     integer       DEFAULT 0
);
CREATE INDEX ipromoc_codprod_idx ON ipromoc (codprod);

-- Unit prices from a quantity on.
CREATE TABLE est_precoporquant (
    codprod  integer       NOT NULL,
    quant    numeric(18,4) NOT NULL DEFAULT 0,
    valor    numeric(18,4) NOT NULL DEFAULT 0,
    percdesc numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX est_precoporquant_codprod_idx ON est_precoporquant (codprod);

-- Commission by the discount given.
CREATE TABLE est_comissaopordesc (
    codprod      integer       NOT NULL,
    percdesc     numeric(12,4) NOT NULL DEFAULT 0,
    perccomissao numeric(12,4) NOT NULL DEFAULT 0
);
CREATE INDEX est_comissaopordesc_codprod_idx ON est_comissaopordesc (codprod);

-- How a suggested price's last cents digit is rounded.
CREATE TABLE sys_arredondapreco (
    valor             varchar(1) PRIMARY KEY,
    valor_arredondado varchar(1) NOT NULL
);

-- Components of a kit.
CREATE TABLE itp (
    codigo  integer       NOT NULL, -- the kit
    codprod integer       NOT NULL,
    quant   numeric(18,4) NOT NULL DEFAULT 0
);
CREATE INDEX itp_codigo_idx ON itp (codigo);

-- Raw materials of one batch of a product.
CREATE TABLE prodcad (
    codigo integer       NOT NULL,
    codmat integer       NOT NULL,
    quant  numeric(18,4) NOT NULL DEFAULT 0
);
CREATE INDEX prodcad_codigo_idx ON prodcad (codigo);

-- Cuts that a carcass yields.
CREATE TABLE est_rendimento_abate (
    codigo          integer       NOT NULL,
    codparte        integer       NOT NULL,
    perc_rendimento numeric(12,4) NOT NULL DEFAULT 0,
    percent_perda   numeric(12,4) NOT NULL DEFAULT 0,
    flagatucusto    varchar(1)    NOT NULL DEFAULT '0'
);
CREATE INDEX est_rendimento_abate_codigo_idx ON est_rendimento_abate (codigo);

-- Label and print layouts. Sizes are in millimetres.
CREATE TABLE etiq_cad (
    codigo          integer       PRIMARY KEY,
    nome            varchar(20)   NOT NULL DEFAULT '',
    tabela          varchar(1)    DEFAULT '', -- where the data come from
    trat            varchar(1)    DEFAULT '', -- E printer language
    impressora      varchar(100)  DEFAULT '',
    porientation    varchar(1)    DEFAULT '', -- P landscape, otherwise portrait
    pwidth          numeric(12,4) NOT NULL DEFAULT 0,
    plength         numeric(12,4) NOT NULL DEFAULT 0,
    pleftmargin     numeric(12,4) NOT NULL DEFAULT 0,
    prightmargin    numeric(12,4) NOT NULL DEFAULT 0,
    ptopmargin      numeric(12,4) NOT NULL DEFAULT 0,
    pbottonmargin   numeric(12,4) NOT NULL DEFAULT 0,
    pcolumns        integer       NOT NULL DEFAULT 1,
    pcolumnspace    numeric(12,4) NOT NULL DEFAULT 0,
    qsizeheight     numeric(12,4) NOT NULL DEFAULT 0,
    cabecalho       numeric(12,4) NOT NULL DEFAULT 0,
    rodape          numeric(12,4) NOT NULL DEFAULT 0,
    sumario         varchar(1)    NOT NULL DEFAULT '0',
    relatcabec      varchar(1)    NOT NULL DEFAULT '0',
    flagbloqpreview varchar(1)    NOT NULL DEFAULT '0',
    flagsqlperso    varchar(1)    NOT NULL DEFAULT '0',
    sqlperso        text          DEFAULT ''
);

-- Elements of a layout.
CREATE TABLE etiq_comp (
    codigo      integer      NOT NULL,   -- etiq_cad
    etiq        integer      NOT NULL DEFAULT 0,
    comp        varchar(1)   DEFAULT '', -- 1 text, 2 frame, 3 picture, 4 barcode
    posicao     varchar(1)   DEFAULT '', -- 1 header, 2 detail, 3 footer
    ctop        integer      NOT NULL DEFAULT 0,
    cleft       integer      NOT NULL DEFAULT 0,
    cwidth      integer      NOT NULL DEFAULT 0,
    cheight     integer      NOT NULL DEFAULT 0,
    fonte       varchar(40)  DEFAULT '',
    tamanho     integer      NOT NULL DEFAULT 0,
    alinhamento varchar(1)   DEFAULT '', -- D right, C centred, otherwise left
    estilo      varchar(1)   DEFAULT '', -- 2 bold, 3 italic, 4 both
    cor         varchar(9)   DEFAULT '',
    comando     varchar(250) DEFAULT '',
    autostretch varchar(1)   NOT NULL DEFAULT '0'
);
CREATE INDEX etiq_comp_codigo_idx ON etiq_comp (codigo);

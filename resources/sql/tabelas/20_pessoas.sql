-- Customers, suppliers, carriers and sellers.

-- Customer segments. In the five payment flags "1" blocks the species.
CREATE TABLE clisegto (
    codigo     integer       PRIMARY KEY,
    nome       varchar(40)   NOT NULL DEFAULT '',
    cc         varchar(1)    NOT NULL DEFAULT '0',
    ch         varchar(1)    NOT NULL DEFAULT '0',
    tk         varchar(1)    NOT NULL DEFAULT '0',
    bo         varchar(1)    NOT NULL DEFAULT '0',
    ct         varchar(1)    NOT NULL DEFAULT '0',
    descvnd    numeric(12,4) NOT NULL DEFAULT 0, -- automatic discount
    vmindesc   numeric(18,4) NOT NULL DEFAULT 0, -- smallest sale that earns it
    carenciadt integer       NOT NULL DEFAULT 0  -- days of grace; 0 uses the configured tolerance
);

-- Price tables a segment may use.
CREATE TABLE clisegto_tab (
    clisegto integer NOT NULL,
    tabela   integer NOT NULL, -- at_planove
    PRIMARY KEY (clisegto, tabela)
);

-- Everyone the shop deals with. Customer 999999 is the unidentified consumer.
CREATE TABLE cliente (
    codigo          integer       PRIMARY KEY,
    tpcad           varchar(1)    NOT NULL DEFAULT 'C', -- C customer, F supplier, B maker, P representative, T carrier, O other
    nome            varchar(60)   NOT NULL DEFAULT '',
    fantasia        varchar(60)   DEFAULT '',
    cpfcgc          varchar(18),                        -- punctuated
    inscestrg       varchar(20)   DEFAULT '',
    naocontribuinte varchar(1)    NOT NULL DEFAULT '0',
    endereco        varchar(60)   DEFAULT '',
    numero          integer       DEFAULT 0,
    complem         varchar(60)   DEFAULT '',
    bairro          varchar(60)   DEFAULT '',
    municipio       integer       DEFAULT 0,            -- cidades, which gives the city's name and state
    cep             varchar(10)   DEFAULT '',
    refcia          varchar(100)  DEFAULT '',           -- landmark near the address
    referencia      varchar(100)  DEFAULT '',
    fone1           varchar(20)   DEFAULT '',
    fone2           varchar(20)   DEFAULT '',
    fax             varchar(20)   DEFAULT '',
    email           varchar(100)  DEFAULT '',
    site            varchar(100)  DEFAULT '',
    contato         varchar(60)   DEFAULT '',
    sexo            varchar(1)    DEFAULT '',
    nascimento      date,
    emprego         varchar(60)   DEFAULT '',
    fonemp          varchar(20)   DEFAULT '',
    conjuge         varchar(60)   DEFAULT '',
    pai             varchar(60)   DEFAULT '',
    mae             varchar(60)   DEFAULT '',
    renda           numeric(18,4) NOT NULL DEFAULT 0,
    morad           numeric(18,4) NOT NULL DEFAULT 0,
    segto           integer       DEFAULT 0,            -- clisegto
    posicao         varchar(1)    NOT NULL DEFAULT 'L', -- L released, B blocked
    limite          numeric(18,4) NOT NULL DEFAULT 0,
    spc             date,
    diasvnd         integer       DEFAULT 0,
    senha           text          DEFAULT '',           -- hash of the purchase password; blank means none
    senhacot        text          DEFAULT '',
    planove         integer       DEFAULT 0,            -- at_planove
    vendor          integer       DEFAULT 0,
    at_funario      integer       DEFAULT 0,            -- usual seller
    at_rota         integer       DEFAULT 0,
    at_banco        integer       DEFAULT 0,            -- chpagb
    ordembarque     integer       DEFAULT 0,
    codfilnf        integer       DEFAULT 0,            -- store that invoices this customer
    trans_placa     varchar(10)   DEFAULT '',
    trans_uf        varchar(2)    DEFAULT '',
    trans_rntc      varchar(20)   DEFAULT '',
    obs             integer       DEFAULT 0,            -- obs
    dtultvnd        timestamp(0),
    cadastro        timestamp(0)  DEFAULT localtimestamp,
    ultaltera       timestamp(0),
    useratu         integer       DEFAULT 0,
    codfil          integer       DEFAULT 0,
    busca           text          GENERATED ALWAYS AS (sem_acento(nome)) STORED -- the name, to search and sort by
);
CREATE INDEX cliente_cpfcgc_idx ON cliente (cpfcgc);
CREATE INDEX cliente_busca_idx ON cliente (busca);                             -- lists by name
CREATE INDEX cliente_busca_comeco_idx ON cliente (busca text_pattern_ops);     -- what a name begins with
CREATE INDEX cliente_busca_trgm_idx ON cliente USING gin (busca gin_trgm_ops); -- what it holds
DROP INDEX IF EXISTS public.cliente_nome_idx, public.cliente_nome_trgm_idx;

-- Dependants who may buy on a customer's account.
CREATE TABLE clidep (
    codigo   integer      PRIMARY KEY,
    resp     integer      NOT NULL,
    nome     varchar(60)  NOT NULL DEFAULT '',
    cpf      varchar(18)  DEFAULT '',
    liberado varchar(1)   NOT NULL DEFAULT 'S', -- S or N
    cadastro timestamp(0) DEFAULT localtimestamp,
    codop    integer      DEFAULT 0             -- user
);
CREATE INDEX clidep_resp_idx ON clidep (resp);

-- A customer's other addresses.
CREATE TABLE cliend (
    codigo    integer      PRIMARY KEY,
    resp      integer      NOT NULL,
    tipo      varchar(1)   DEFAULT '',           -- R home, C work, E delivery, F billing, Z rural
    endereco  varchar(60)  DEFAULT '',
    numero    integer      DEFAULT 0,
    compto    varchar(60)  DEFAULT '',
    bairro    varchar(60)  DEFAULT '',
    municipio integer      DEFAULT 0,
    cep       varchar(10)  DEFAULT '',
    posicao   varchar(1)   NOT NULL DEFAULT 'F', -- F active, C cancelled
    coduser   integer      DEFAULT 0,
    dtstatus  timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX cliend_resp_idx ON cliend (resp);

-- A customer's references.
CREATE TABLE cliref (
    codigo integer     PRIMARY KEY,
    resp   integer     NOT NULL,
    tipo   varchar(1)  DEFAULT '', -- P personal, C commercial, B bank
    nome   varchar(60) DEFAULT '',
    fone   varchar(20) DEFAULT ''
);
CREATE INDEX cliref_resp_idx ON cliref (resp);

-- History of the purchase passwords.
CREATE TABLE clisenha (
    cliente integer      NOT NULL,
    op      integer      NOT NULL DEFAULT 0, -- 1 set, 2 changed, 3 unblocked
    data    timestamp(0) DEFAULT localtimestamp,
    coduser integer      DEFAULT 0
);
CREATE INDEX clisenha_cliente_idx ON clisenha (cliente);

-- The address chosen for a document.
CREATE TABLE procend (
    tipo   varchar(1) NOT NULL, -- N invoice
    codigo integer    NOT NULL,
    codend integer    NOT NULL  -- cliend
);
CREATE INDEX procend_codigo_tipo_idx ON procend (codigo, tipo);

-- Sellers and other employees.
CREATE TABLE at_funario (
    codigo  integer     PRIMARY KEY,
    nome    varchar(60) NOT NULL DEFAULT '',
    inativo varchar(1)  NOT NULL DEFAULT '0'
);

-- Additional sellers of a customer.
CREATE TABLE at_funario_vendoradicafv (
    codcliente integer NOT NULL,
    codvendor  integer NOT NULL,
    PRIMARY KEY (codcliente, codvendor)
);

-- Delivery vehicles.
CREATE TABLE veiculotransporte (
    codigo                integer     PRIMARY KEY,
    modelo                varchar(60) DEFAULT '',
    placaveiculo          varchar(10) DEFAULT '',
    ufveiculo             varchar(2)  DEFAULT '',
    rntrcveiculo          varchar(20) DEFAULT '',
    nomenaopropveiculo    varchar(60) DEFAULT '',
    cpfcnpjnaopropveiculo varchar(18) DEFAULT '',
    codtransportadora     integer -- cliente
);

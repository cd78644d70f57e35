-- Receivables, payables, store credit, cards, boletos and management accounts. Positions: AB open, PG paid, CA
-- cancelled.

-- Bearers of receivables and payables.
CREATE TABLE portador (
    codigo    integer     PRIMARY KEY,
    nome      varchar(40) NOT NULL DEFAULT '',
    relancpag varchar(1)  NOT NULL DEFAULT '0' -- a paid payable comes back next month
);

-- Receivables.
CREATE TABLE receber (
    codigo        integer       PRIMARY KEY,
    docto         varchar(12)   NOT NULL DEFAULT '',   -- aa-999999; CT card, CH cheque, BO boleto
    parcela       integer       NOT NULL DEFAULT 1,
    resp          integer       NOT NULL DEFAULT 0,
    posicao       varchar(2)    NOT NULL DEFAULT 'AB', -- AB open, PG paid, CA cancelled
    emissao       timestamp(0)  DEFAULT localtimestamp,
    vencto        date,
    valor         numeric(18,4) NOT NULL DEFAULT 0,
    valorab       numeric(18,4) NOT NULL DEFAULT 0,    -- still open
    valordesc     numeric(18,4) NOT NULL DEFAULT 0,
    taxa          numeric(18,4) NOT NULL DEFAULT 0,
    processo      integer,                             -- venda, or recop when fprocesso is F
    fprocesso     varchar(1),                          -- F a settlement made it; null for a sale
    portador      integer       DEFAULT 0,
    vendor        integer       DEFAULT 0,
    grconta       integer       DEFAULT 0,             -- gr_placon
    grcentrocusto integer       DEFAULT 0,             -- gr_cntcusto
    refcia        varchar(30)   DEFAULT '',
    obs           text          DEFAULT '',
    useratu       integer       DEFAULT 0,
    codsup        integer       DEFAULT 0,
    codfil        integer       DEFAULT 0,
    dtstatus      timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX receber_resp_posicao_idx ON receber (resp, posicao);
CREATE INDEX receber_processo_idx ON receber (processo);
CREATE INDEX receber_docto_idx ON receber (docto);
CREATE INDEX receber_vencto_idx ON receber (vencto);

-- Settlements of receivables.
CREATE TABLE recop (
    codigo   integer      PRIMARY KEY,
    data     date         DEFAULT current_date,
    localop  varchar(1)   DEFAULT '',           -- where it was made: E till, M statement, P by person...
    resp     integer      DEFAULT 0,
    posicao  varchar(1)   NOT NULL DEFAULT 'F', -- F done, C reversed
    obs      text         DEFAULT '',
    coduser  integer      DEFAULT 0,
    codfil   integer      DEFAULT 0,
    dtstatus timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX recop_resp_idx ON recop (resp);

-- What a settlement did to each receivable.
CREATE TABLE recebido (
    codigo      integer       NOT NULL,  -- receber
    codop       integer       DEFAULT 0, -- recop
    valor       numeric(18,4) NOT NULL DEFAULT 0,
    descacres   numeric(18,4) NOT NULL DEFAULT 0,
    transferido numeric(18,4) NOT NULL DEFAULT 0,
    dtquitado   date,                    -- null once reversed
    flagprocess varchar(2),              -- GE the management ledger made it
    processo    integer,                 -- gr_arq when flagprocess is GE
    useratu     integer       DEFAULT 0,
    codfil      integer       DEFAULT 0,
    dtstatus    timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX recebido_codigo_idx ON recebido (codigo);
CREATE INDEX recebido_codop_idx ON recebido (codop);

-- Payables.
CREATE TABLE pagar (
    codigo        integer       PRIMARY KEY,
    docto         varchar(12)   NOT NULL DEFAULT '',
    parcela       integer       NOT NULL DEFAULT 1,
    resp          integer       NOT NULL DEFAULT 0,
    posicao       varchar(2)    NOT NULL DEFAULT 'AB', -- AB open, PG paid, CA cancelled
    emissao       timestamp(0)  DEFAULT localtimestamp,
    vencto        date,
    valor         numeric(18,4) NOT NULL DEFAULT 0,
    valorab       numeric(18,4) NOT NULL DEFAULT 0,    -- still open
    descacres     numeric(18,4) NOT NULL DEFAULT 0,
    taxa          numeric(18,4) NOT NULL DEFAULT 0,
    processo      integer,                             -- compra, or pagop when fprocesso is F
    fprocesso     varchar(1),                          -- F a settlement made it; null for a purchase
    portador      integer       DEFAULT 0,
    grconta       integer       DEFAULT 0,             -- gr_placon
    grcentrocusto integer       DEFAULT 0,             -- gr_cntcusto
    protesto      integer       DEFAULT 0,             -- days until protest
    refcia        varchar(30)   DEFAULT '',
    obs           text          DEFAULT '',
    useratu       integer       DEFAULT 0,
    codsup        integer       DEFAULT 0,
    codfil        integer       DEFAULT 0,
    dtstatus      timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX pagar_resp_posicao_idx ON pagar (resp, posicao);
CREATE INDEX pagar_processo_idx ON pagar (processo);
CREATE INDEX pagar_docto_idx ON pagar (docto);
CREATE INDEX pagar_vencto_idx ON pagar (vencto);

-- Settlements of payables.
CREATE TABLE pagop (
    codigo   integer      PRIMARY KEY,
    data     date         DEFAULT current_date,
    localop  varchar(1)   DEFAULT '',           -- as in recop
    resp     integer      DEFAULT 0,
    posicao  varchar(1)   NOT NULL DEFAULT 'F', -- F done, C reversed
    obs      text         DEFAULT '',
    coduser  integer      DEFAULT 0,
    codfil   integer      DEFAULT 0,
    dtstatus timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX pagop_resp_idx ON pagop (resp);

-- What a settlement did to each payable.
CREATE TABLE pago (
    codigo      integer       NOT NULL,  -- pagar
    codop       integer       DEFAULT 0, -- pagop
    valor       numeric(18,4) NOT NULL DEFAULT 0,
    descacres   numeric(18,4) NOT NULL DEFAULT 0,
    transferido numeric(18,4) NOT NULL DEFAULT 0,
    dtquitado   date,                    -- null once reversed
    flagprocess varchar(2),              -- as in recebido
    processo    integer,                 -- gr_arq when flagprocess is GE
    useratu     integer       DEFAULT 0,
    codfil      integer       DEFAULT 0,
    dtstatus    timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX pago_codigo_idx ON pago (codigo);
CREATE INDEX pago_codop_idx ON pago (codop);

-- The cheque behind a receivable.
CREATE TABLE chrec (
    codreceber integer     PRIMARY KEY,
    banco      integer     DEFAULT 0,
    agencia    varchar(10) DEFAULT '',
    conta      varchar(20) DEFAULT '',
    cpfcgc     varchar(18) DEFAULT '',
    devoluc    varchar(1)  NOT NULL DEFAULT 'N' -- S returned
);
CREATE INDEX chrec_devolvido_idx ON chrec (regexp_replace(cpfcgc, '\D', '', 'g')) WHERE devoluc = 'S';
DROP INDEX IF EXISTS public.chrec_cpfcgc_idx; -- the one above took its place

-- The account a payable's cheque was drawn on.
CREATE TABLE chpag (
    codpagar integer PRIMARY KEY,
    banco    integer DEFAULT 0 -- chpagb
);

-- The shop's bank accounts.
CREATE TABLE chpagb (
    codigo    integer     PRIMARY KEY,
    nome      varchar(40) NOT NULL DEFAULT '',
    nbanco    varchar(3)  DEFAULT '',
    agencia   varchar(10) DEFAULT '',
    dvagencia varchar(2)  DEFAULT '',
    conta     varchar(20) DEFAULT '',
    dvconta   varchar(2)  DEFAULT '',
    infoaux   varchar(20) DEFAULT '', -- agreement number
    cedente   varchar(20) DEFAULT '', -- its last character is the check digit
    carteira  varchar(10) DEFAULT '',
    localpag  text        DEFAULT '',
    instrucao text        DEFAULT ''
);

-- Boletos issued for receivables.
CREATE TABLE recbo (
    codrec          integer       NOT NULL,             -- receber
    banco           integer       DEFAULT 0,            -- chpagb
    nossonum        varchar(20)   DEFAULT '',
    digitavel       varchar(54)   DEFAULT '',
    barras          varchar(44)   DEFAULT '',
    valor           numeric(18,4) NOT NULL DEFAULT 0,
    valorab         numeric(18,4) NOT NULL DEFAULT 0,
    posicao         varchar(1)    NOT NULL DEFAULT 'A', -- A registered, C cancelled, F issued elsewhere
    receberalterado varchar(1)    NOT NULL DEFAULT '0',
    remessa         integer,                            -- null until sent to the bank
    coduser         integer       DEFAULT 0,
    dtstatus        timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX recbo_codrec_idx ON recbo (codrec);
CREATE INDEX recbo_banco_nossonum_idx ON recbo (banco, nossonum);
CREATE INDEX recbo_proximo_idx ON recbo (banco, (nossonum::numeric)) WHERE nossonum ~ '^[0-9]+$'; -- the next number

-- Store credit. That of customer 999999 serves anyone.
CREATE TABLE credito (
    codigo   integer       PRIMARY KEY,
    resp     integer       NOT NULL DEFAULT 0,
    data     timestamp(0)  DEFAULT localtimestamp,
    posicao  varchar(2)    NOT NULL DEFAULT 'AB', -- AB open, PG used up, CA cancelled
    valor    numeric(18,4) NOT NULL DEFAULT 0,
    valorab  numeric(18,4) NOT NULL DEFAULT 0,    -- not yet used
    processo varchar(20)   DEFAULT '',            -- the return or the till operation that gave it
    refcia   varchar(60)   DEFAULT '',
    obs      text          DEFAULT '',
    coduser  integer       DEFAULT 0,
    codfil   integer       DEFAULT 0,
    dtstatus timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX credito_resp_posicao_idx ON credito (resp, posicao);
CREATE INDEX credito_processo_idx ON credito (processo);

-- Uses of store credit.
CREATE TABLE creditopg (
    codigo   integer       NOT NULL,             -- credito
    operacao varchar(20)   DEFAULT '',           -- the sale, or the till's NN-NNNNNN until it is exported
    valor    numeric(18,4) NOT NULL DEFAULT 0,
    posicao  varchar(1)    NOT NULL DEFAULT 'F', -- F stands, C cancelled
    coduser  integer       DEFAULT 0,
    dtstatus timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX creditopg_codigo_idx ON creditopg (codigo);
CREATE INDEX creditopg_operacao_idx ON creditopg (operacao);

-- Card administrators.
CREATE TABLE admc (
    codigo integer       PRIMARY KEY,
    nome   varchar(40)   NOT NULL DEFAULT '',
    resp   integer       DEFAULT 0,            -- the administrator as a customer
    op     varchar(1)    NOT NULL DEFAULT 'C', -- C credit, otherwise debit
    ndias  integer       NOT NULL DEFAULT 0,
    taxa   numeric(12,4) NOT NULL DEFAULT 0,
    taxap  numeric(12,4) NOT NULL DEFAULT 0,
    codfil integer       DEFAULT 0             -- 0 serves every store
);

-- The administrator of each card brand that the card client reports.
CREATE TABLE sys_tefadmc (
    codigo    integer NOT NULL, -- admc
    idbandtef integer NOT NULL,
    PRIMARY KEY (codigo, idbandtef)
);

-- Card payments.
CREATE TABLE icartao (
    seq         integer       PRIMARY KEY,
    nvenda      integer       DEFAULT 0,            -- 0 for a receipt
    codreceber  integer       DEFAULT 0,            -- receber
    admc        integer       DEFAULT 0,
    autorizacao text          DEFAULT '',
    lote        varchar(10)   DEFAULT '',
    condicao    varchar(1)    DEFAULT '',           -- 1 cash, 2 term, R a receipt
    valor       numeric(18,4) NOT NULL DEFAULT 0,
    posicao     varchar(1)    NOT NULL DEFAULT 'F', -- F stands, C cancelled
    codop_rec   integer       DEFAULT 0,            -- the settlement of its receivable
    codop_dopaf integer       DEFAULT 0,            -- the settlement it paid
    vendor      integer       DEFAULT 0,
    coduser     integer       DEFAULT 0
);
CREATE INDEX icartao_nvenda_idx ON icartao (nvenda);
CREATE INDEX icartao_codreceber_idx ON icartao (codreceber);
CREATE INDEX icartao_codop_dopaf_idx ON icartao (codop_dopaf);

-- Chart of management accounts.
CREATE TABLE gr_placon (
    codigo   integer     PRIMARY KEY,
    conta    varchar(13) NOT NULL DEFAULT '',
    nome     varchar(60) NOT NULL DEFAULT '',
    movto    varchar(1)  DEFAULT '', -- D or C
    atalho   varchar(20) DEFAULT '',
    inativar integer     NOT NULL DEFAULT 0
);
CREATE INDEX gr_placon_conta_idx ON gr_placon (conta);

-- Cost centres.
CREATE TABLE gr_cntcusto (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT ''
);

-- Daily files of management entries.
CREATE TABLE gr_arq (
    codigo   integer      PRIMARY KEY,
    diario   date         DEFAULT current_date,
    cntfixo  varchar(13)  DEFAULT '',
    posicao  varchar(1)   NOT NULL DEFAULT 'A', -- A open, F closed, C cancelled
    obs      text         DEFAULT '',
    coduser  integer      DEFAULT 0,
    codfil   integer      DEFAULT 0,
    dtstatus timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX gr_arq_diario_idx ON gr_arq (diario);

-- Management entries.
CREATE TABLE gr_arqi (
    id          integer       GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY,
    codigo      integer       NOT NULL,             -- gr_arq
    seq         integer       NOT NULL DEFAULT 0,
    docto       varchar(20)   DEFAULT '',
    conta1      integer       DEFAULT 0,
    conta2      integer       DEFAULT 0,
    cntcusto    integer       DEFAULT 0,
    movto       varchar(1)    DEFAULT '',           -- D or C
    historico   text          DEFAULT '',
    valor       numeric(18,4) NOT NULL DEFAULT 0,
    codfinanc   integer       DEFAULT 0,            -- receber or pagar
    codquitacao integer       DEFAULT 0,            -- recop or pagop
    id_vinc     integer       DEFAULT 0,            -- seq of the main entry
    flagdesc    integer       NOT NULL DEFAULT 0,
    posicao     varchar(1)    NOT NULL DEFAULT 'F', -- F stands, C cancelled
    coduser     integer       DEFAULT 0,
    dtstatus    timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX gr_arqi_codigo_seq_idx ON gr_arqi (codigo, seq);
CREATE INDEX gr_arqi_codquitacao_idx ON gr_arqi (codquitacao);

-- Sales, orders, quotes, DAV documents and deliveries. In descacres a negative amount is a discount.

-- Sale plans and price tables. In the six payment flags "0" blocks the species.
CREATE TABLE at_planove (
    codigo     integer       PRIMARY KEY,
    nome       varchar(40)   NOT NULL DEFAULT '',
    modalidade varchar(1)    NOT NULL DEFAULT 'V', -- V cash, P term
    tabpreco   varchar(1)    NOT NULL DEFAULT '0', -- is a price table
    descacresi numeric(12,4) NOT NULL DEFAULT 0,   -- percent added to the prices
    descmaxp   numeric(12,4) NOT NULL DEFAULT 0,
    descmaxi   numeric(12,4) NOT NULL DEFAULT 0,
    descmaxsup numeric(12,4) NOT NULL DEFAULT 0,
    entrada    numeric(12,4) NOT NULL DEFAULT 0,   -- down payment, percent
    diasprazo  integer       NOT NULL DEFAULT 0,
    nparcelas  integer       NOT NULL DEFAULT 1,
    nparcsup   integer       NOT NULL DEFAULT 0,
    ndiasparc  integer       NOT NULL DEFAULT 0,
    prefixorec varchar(2)    DEFAULT '',           -- prefix of its receivables
    dn         varchar(1)    NOT NULL DEFAULT '1',
    tk         varchar(1)    NOT NULL DEFAULT '1',
    cr         varchar(1)    NOT NULL DEFAULT '1',
    ch         varchar(1)    NOT NULL DEFAULT '1',
    ct         varchar(1)    NOT NULL DEFAULT '1',
    cc         varchar(1)    NOT NULL DEFAULT '1'
);

-- Till sales and orders.
CREATE TABLE venda (
    codigo     integer       PRIMARY KEY,
    codoff     integer       DEFAULT 0,             -- the number shown: the till's, or the order's
    flagvnd    varchar(2)    NOT NULL DEFAULT 'CF', -- CF till, PE order, 02 consumer invoice
    data       timestamp(0)  DEFAULT localtimestamp,
    resp       integer,
    cpfcgc     varchar(18)   DEFAULT '',            -- typed at the till for a buyer without registration
    clidep     integer       DEFAULT 0,             -- the dependant who bought
    valor      numeric(18,4) NOT NULL DEFAULT 0,    -- descacres included
    descacres  numeric(18,4) NOT NULL DEFAULT 0,
    troco      numeric(18,4) NOT NULL DEFAULT 0,
    condicao   varchar(3)    DEFAULT '',            -- 1 or V cash, 2 or P term; the series of a consumer invoice
    tabpreco   integer       DEFAULT 0,             -- at_planove
    cancelado  timestamp(0),                        -- null while the sale stands
    entrega    varchar(1)    NOT NULL DEFAULT 'N',  -- S or N
    produc     integer       DEFAULT 0,             -- producao
    nfce_num   integer,
    nfce_ser   integer,
    nfce_chv   varchar(44),
    obs        text          DEFAULT '',
    davvendido varchar(1)    NOT NULL DEFAULT '0',  -- another sale had already finished one of its DAVs
    codsup     integer       DEFAULT 0,
    codfil     integer       DEFAULT 0,
    assinatura text          DEFAULT ''             -- check code
);
CREATE INDEX venda_data_idx ON venda (data);
CREATE INDEX venda_resp_data_idx ON venda (resp, data);
CREATE INDEX venda_pedidos_do_cliente_idx ON venda (resp, codigo) WHERE flagvnd = 'PE';
CREATE INDEX venda_pedidos_do_periodo_idx ON venda (data) WHERE flagvnd = 'PE';
CREATE INDEX venda_codoff_idx ON venda (codoff);
CREATE INDEX venda_nfce_num_nfce_ser_idx ON venda (nfce_num, nfce_ser);
CREATE INDEX venda_nfce_chv_idx ON venda (nfce_chv);
CREATE INDEX venda_davvendido_idx ON venda (data) WHERE davvendido = '1'; -- the few

-- Items of a sale as its fiscal document shows them.
CREATE TABLE vendai (
    nvenda             integer       NOT NULL REFERENCES venda DEFERRABLE INITIALLY DEFERRED,
    seq                integer       NOT NULL DEFAULT 0,
    codprod            integer       NOT NULL,
    quant              numeric(18,4) NOT NULL DEFAULT 0,
    unitario           numeric(18,4) NOT NULL DEFAULT 0,
    descacres          numeric(18,4) NOT NULL DEFAULT 0,
    subtotal           numeric(18,4) NOT NULL DEFAULT 0,
    basenfce           numeric(18,4) NOT NULL DEFAULT 0, -- the subtotal with its share of the sale's discount
    unidade            varchar(6)    DEFAULT '',         -- as sold on a fiscal printer; part of the check code
    aliquota           varchar(5)    DEFAULT '',         -- T1800, I, N, F, or CANC
    cst                varchar(1)    DEFAULT '',         -- T taxed, I exempt, N not taxed, F substituted
    aliqicm            numeric(12,4) NOT NULL DEFAULT 0,
    aliqfcp            numeric(12,4) NOT NULL DEFAULT 0,
    reducaobasecalculo numeric(12,4) NOT NULL DEFAULT 0,
    -- What the fiscal document says of the item. Null in a row from before it was stored.
    codtrib            varchar(3),                       -- origin and CST, or the CSOSN; empty for a service
    cfop               varchar(4),
    cst_piscofins      varchar(2),
    aliqpis            numeric(12,4),
    aliqcofins         numeric(12,4),
    assinatura         text          DEFAULT ''          -- check code
);
CREATE INDEX vendai_nvenda_seq_idx ON vendai (nvenda, seq);

-- Items cancelled during a sale.
CREATE TABLE prodcave (
    nvenda    integer       NOT NULL,
    codigo    integer       NOT NULL, -- estoque
    quant     numeric(18,4) NOT NULL DEFAULT 0,
    unitario  numeric(18,4) NOT NULL DEFAULT 0,
    descacres numeric(18,4) NOT NULL DEFAULT 0,
    codsup    integer       DEFAULT 0,
    dtstatus  timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX prodcave_nvenda_idx ON prodcave (nvenda);

-- Where a till sale is delivered.
CREATE TABLE venda_ent (
    nvenda      integer      PRIMARY KEY,
    resp        integer      DEFAULT 0,
    endereco    varchar(40)  DEFAULT '',
    bairro      varchar(40)  DEFAULT '',
    complemento varchar(60)  DEFAULT '',
    referencia  varchar(60)  DEFAULT '',
    refcia      varchar(100) DEFAULT '',           -- loading note
    tel1        varchar(20)  DEFAULT '',
    tel2        varchar(20)  DEFAULT '',
    obs         text         DEFAULT '',
    posicao     varchar(1)   NOT NULL DEFAULT 'A', -- A open, C cancelled
    resp_ent    integer      DEFAULT 0,            -- who delivers it
    coduser     integer      DEFAULT 0,
    dtstatus    timestamp(0) DEFAULT localtimestamp
);

-- Changes of a sale's customer or seller.
CREATE TABLE logvnd1 (
    nvenda   integer      NOT NULL,
    registro varchar(1)   DEFAULT '', -- C customer, V seller
    anterior integer      DEFAULT 0,
    atual    integer      DEFAULT 0,
    usuario  integer      DEFAULT 0,
    dthora   timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX logvnd1_nvenda_idx ON logvnd1 (nvenda);

-- Cash movement of the tills, one row for each payment species.
CREATE TABLE movpdv (
    chavepri       integer       GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY,
    movto          varchar(3)    NOT NULL DEFAULT '', -- VE, VE-, DV, RE, SU, SA, AB, FE or GA
    processo       integer       DEFAULT 0,           -- venda, devoluc or recop, as movto says
    codoff         integer       DEFAULT 0,           -- its number at the till
    controle       varchar(20)   DEFAULT '',          -- the cash period
    data           timestamp(0)  DEFAULT localtimestamp,
    ncaixa         integer       NOT NULL DEFAULT 0,
    especie        varchar(2)    NOT NULL DEFAULT '', -- DN, TK, CR, CH, CT, CC, TR, TC, CS, FE or NN
    valor          numeric(18,4) NOT NULL DEFAULT 0,
    motivo         text          DEFAULT '',
    flag_gr1       varchar(1)    DEFAULT '',
    coduser        integer       DEFAULT 0,
    codsup         integer       DEFAULT 0,
    codfil         integer       DEFAULT 0,
    assinatura_off text          DEFAULT ''           -- the till's check code
);
CREATE INDEX movpdv_processo_movto_idx ON movpdv (processo, movto);
CREATE INDEX movpdv_data_idx ON movpdv (data);
CREATE INDEX movpdv_ncaixa_controle_idx ON movpdv (ncaixa, controle, codoff);
CREATE INDEX movpdv_codoff_idx ON movpdv (codoff, ncaixa);

-- Returns of goods.
CREATE TABLE devoluc (
    codigo   integer       PRIMARY KEY,
    emissao  timestamp(0)  DEFAULT localtimestamp,
    resp     integer       DEFAULT 0,
    nvenda   integer       DEFAULT 0,            -- venda; 0 for a return without its sale
    valor    numeric(18,4) NOT NULL DEFAULT 0,
    dinheiro numeric(18,4) NOT NULL DEFAULT 0,
    credito  numeric(18,4) NOT NULL DEFAULT 0,
    posicao  varchar(1)    NOT NULL DEFAULT 'F', -- F stands, C cancelled
    coduser  integer       DEFAULT 0,
    codfil   integer       DEFAULT 0,
    ncaixa   integer       NOT NULL DEFAULT 0    -- the till that paid it
);
CREATE INDEX devoluc_nvenda_idx ON devoluc (nvenda);

-- Seller, plan and order data of a sale, under the sale's code.
CREATE TABLE at_pedido (
    codigo            integer       PRIMARY KEY,
    posicao           varchar(1),              -- A, X, F, V or C; null for a till sale
    tipo              varchar(1),              -- F billing, B bonus, O other
    funario           integer       DEFAULT 0, -- at_funario, the seller
    planove           integer       DEFAULT 0, -- at_planove
    reptante          integer,
    itemse            integer,
    parcela           integer       NOT NULL DEFAULT 0,
    entrada           numeric(18,4) NOT NULL DEFAULT 0,
    frete             numeric(18,4) NOT NULL DEFAULT 0,
    pagtodn           varchar(1)    NOT NULL DEFAULT '0',
    pagtoch           varchar(1)    NOT NULL DEFAULT '0',
    pagtocc           varchar(1)    NOT NULL DEFAULT '0',
    pagtobo           varchar(1)    NOT NULL DEFAULT '0',
    pagtoct           varchar(1)    NOT NULL DEFAULT '0',
    pagtocr           varchar(1)    NOT NULL DEFAULT '0',
    estoque           varchar(1),              -- L store, D deposit
    entrega           varchar(1),              -- S or N
    dtentrega         date,
    obsnf             text          DEFAULT '',
    codpedweb         integer       DEFAULT 0,
    codpedafv         integer       DEFAULT 0,
    at_transport      integer       DEFAULT 0,
    at_transport_mode varchar(1)    DEFAULT '',
    at_transportplaca varchar(10)   DEFAULT '',
    at_transportuf    varchar(2)    DEFAULT '',
    at_transportrntc  varchar(20)   DEFAULT '',
    at_nfe_vol        numeric(18,4) NOT NULL DEFAULT 0,
    at_nfe_esp        varchar(60)   DEFAULT '',
    at_nfe_marca      varchar(60)   DEFAULT '',
    at_nfe_numeracao  varchar(60)   DEFAULT '',
    at_pesob          numeric(18,4) NOT NULL DEFAULT 0,
    at_pesol          numeric(18,4) NOT NULL DEFAULT 0,
    coduser           integer       DEFAULT 0,
    dtstatus          timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX at_pedido_posicao_idx ON at_pedido (posicao) WHERE posicao IS NOT NULL;
CREATE INDEX at_pedido_dtentrega_idx ON at_pedido (dtentrega) WHERE dtentrega IS NOT NULL;

-- Lines of an order that came from outside and has moved no stock yet.
CREATE TABLE at_pedidoi (
    id        integer       GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY,
    codigo    integer       NOT NULL,
    codprod   integer       NOT NULL,
    quant     numeric(18,4) NOT NULL DEFAULT 0, -- in base units
    unitario  numeric(18,4) NOT NULL DEFAULT 0, -- of the package
    descacres numeric(18,4) NOT NULL DEFAULT 0,
    fatorve   numeric(18,4),
    unemb     varchar(6),
    eanemb    varchar(80),
    grade     integer       NOT NULL DEFAULT 0,
    cor       integer       NOT NULL DEFAULT 0
);
CREATE INDEX at_pedidoi_codigo_idx ON at_pedidoi (codigo);

-- How an order was paid.
CREATE TABLE at_pedpg (
    codigo  integer       NOT NULL,            -- venda
    especie varchar(2)    NOT NULL DEFAULT '', -- DN, CH, CC, CR or CT
    valor   numeric(18,4) NOT NULL DEFAULT 0
);
CREATE INDEX at_pedpg_codigo_idx ON at_pedpg (codigo);

-- Quotes.
CREATE TABLE at_orcped (
    codigo    integer       PRIMARY KEY,
    emissao   timestamp(0)  DEFAULT localtimestamp,
    dtvalid   date,
    tipo      varchar(1)    DEFAULT '',
    posicao   varchar(1)    NOT NULL DEFAULT 'A', -- A open, F ordered, C cancelled
    resp      integer       DEFAULT 0,
    funario   integer       DEFAULT 0,
    planove   integer       DEFAULT 0,
    reptante  integer,
    npedido   integer       DEFAULT 0,            -- the order made from it
    descacres numeric(18,4) NOT NULL DEFAULT 0,
    total     numeric(18,4) NOT NULL DEFAULT 0,
    obs       text          DEFAULT '',
    useratu   integer       DEFAULT 0,
    codfil    integer       DEFAULT 0,
    dtstatus  timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX at_orcped_emissao_idx ON at_orcped (emissao);
CREATE INDEX at_orcped_npedido_idx ON at_orcped (npedido);

-- Lines of a quote.
CREATE TABLE at_orcpedi (
    codigo    integer       NOT NULL REFERENCES at_orcped DEFERRABLE INITIALLY DEFERRED,
    seq       integer       NOT NULL DEFAULT 0,
    codprod   integer       NOT NULL,
    quant     numeric(18,4) NOT NULL DEFAULT 0,
    unitario  numeric(18,4) NOT NULL DEFAULT 0,
    descacres numeric(18,4) NOT NULL DEFAULT 0,
    eanemb    varchar(80),
    unemb     varchar(6),
    fatorean  numeric(18,4),
    posicao   varchar(1)    NOT NULL DEFAULT 'A', -- C cancelled
    motivo    text          DEFAULT ''
);
CREATE INDEX at_orcpedi_codigo_seq_idx ON at_orcpedi (codigo, seq);

-- Delivery routes.
CREATE TABLE at_rota (
    codigo integer     PRIMARY KEY,
    nome   varchar(40) NOT NULL DEFAULT '',
    obs    integer     DEFAULT 0
);

-- Loading manifests.
CREATE TABLE at_rneio (
    codigo     integer       PRIMARY KEY,
    posicao    varchar(1)    NOT NULL DEFAULT 'A', -- C cancelled
    valor      numeric(18,4) NOT NULL DEFAULT 0,
    rota       integer       DEFAULT 0,
    transport  integer       DEFAULT 0,
    transmodo  varchar(1)    DEFAULT '',
    transplaca varchar(10)   DEFAULT '',
    transuf    varchar(2)    DEFAULT '',
    transrntc  varchar(20)   DEFAULT '',
    obs        text          DEFAULT ''
);

-- What a manifest carries.
CREATE TABLE at_rneioi (
    codigo integer    NOT NULL,
    pedido integer    NOT NULL,
    tipo   varchar(1) NOT NULL DEFAULT 'P' -- P order, E delivery
);
CREATE INDEX at_rneioi_codigo_idx ON at_rneioi (codigo);
CREATE INDEX at_rneioi_pedido_idx ON at_rneioi (pedido);

-- Sellers' rounds.
CREATE TABLE at_visita (
    codigo  integer    PRIMARY KEY,
    posicao varchar(1) NOT NULL DEFAULT 'A' -- C cancelled
);

-- Customers of a round.
CREATE TABLE at_visitai (
    codvisita integer    NOT NULL,
    resp      integer    NOT NULL,
    status    varchar(1) NOT NULL DEFAULT 'A'
);
CREATE INDEX at_visitai_resp_idx ON at_visitai (resp);

-- Kinds of serviced item.
CREATE TABLE itemsetipo (
    codigo     integer      PRIMARY KEY,
    nome       varchar(40)  NOT NULL DEFAULT '',
    tamanho    varchar(1)   DEFAULT '', -- P, M or G
    dtcadastro timestamp(0) DEFAULT localtimestamp
);

-- Serviced items: a customer's vehicles or animals.
CREATE TABLE itemse (
    codigo        integer     PRIMARY KEY,
    pessoa        integer     DEFAULT 0,
    coditemsetipo integer     DEFAULT 0,
    modelo        varchar(60) DEFAULT '',
    fabricante    varchar(60) DEFAULT '', -- maker or breed
    cor           varchar(40) DEFAULT '',
    placa         varchar(8)  DEFAULT '',
    chassi        varchar(30) DEFAULT '',
    ano           integer     DEFAULT 0,
    nascimento    date,
    sexo          varchar(1)  DEFAULT '', -- M male, F female
    obs           text        DEFAULT '',
    codfil        integer     DEFAULT 0,
    cadastro      date        DEFAULT current_date
);
CREATE INDEX itemse_pessoa_idx ON itemse (pessoa);
CREATE INDEX itemse_placa_idx ON itemse (placa);

-- Operations a DAV can stand for.
CREATE TABLE davop (
    codigo        integer     PRIMARY KEY,
    nome          varchar(40) NOT NULL DEFAULT '',
    flagop        varchar(2)  DEFAULT '',
    lote          varchar(1)  NOT NULL DEFAULT '0',
    tratestoque   integer     NOT NULL DEFAULT 1,   -- short stock: 1 ignore, 2 refuse, 3 supervisor, 4 mark
    bloqvencido   varchar(1)  NOT NULL DEFAULT '0',
    bloqbloqueado varchar(1)  NOT NULL DEFAULT '0',
    bloqentrega   varchar(1)  NOT NULL DEFAULT '0',
    dtvalid       varchar(1)  NOT NULL DEFAULT '0', -- asks for a validity date
    diasvalid     integer     NOT NULL DEFAULT 0,
    codrelat      integer     DEFAULT 0             -- etiq_cad
);

-- DAV documents and pre-sales.
CREATE TABLE davpre (
    codigo        integer       PRIMARY KEY,
    operacao      varchar(3)    NOT NULL DEFAULT 'DAV', -- DAV, PRE, DEV, DP or DD
    codoff        integer       DEFAULT 0,              -- the number shown
    davop         integer,
    posicao       varchar(1)    NOT NULL DEFAULT 'A',   -- A open, F finished, C cancelled, and the stages of a delivery
    posicaoant    varchar(1)    NOT NULL DEFAULT 'A',   -- the position before a till finished it
    emissao       timestamp(0)  DEFAULT localtimestamp,
    previsto      timestamp(0),
    dtpreventrega timestamp(0),
    dtvalid       date,
    resp          integer       DEFAULT 0,
    vendor        integer       DEFAULT 0,
    planove       integer       DEFAULT 0,
    reptante      integer,
    itemse        integer,
    comanda       integer       DEFAULT 0,
    condicao      varchar(1)    DEFAULT '',             -- V cash, P term
    pagtodn       varchar(1)    NOT NULL DEFAULT '0',
    pagtotk       varchar(1)    NOT NULL DEFAULT '0',
    pagtoch       varchar(1)    NOT NULL DEFAULT '0',
    pagtoct       varchar(1)    NOT NULL DEFAULT '0',
    pagtocc       varchar(1)    NOT NULL DEFAULT '0',
    nparcelas     integer       NOT NULL DEFAULT 0,
    descacres     numeric(18,4) NOT NULL DEFAULT 0,
    total         numeric(18,4) NOT NULL DEFAULT 0,
    obs           text          DEFAULT '',
    nvenda        integer,                              -- the sale that finished it
    ecfcod        integer,
    ecfcoo        integer,
    ecfccf        integer,
    vndcodfil     integer,                              -- the store, till and sale number that finished it
    vndncaixa     integer,
    vndcodoff     integer,
    devoluc       integer,                              -- the return that finished it
    produc        integer       DEFAULT 0,              -- producao
    vinculado     integer       DEFAULT 0,              -- the sale that a return refers to
    userdelivery  integer       DEFAULT 0,
    coduser       integer       DEFAULT 0,
    codsup        integer       DEFAULT 0,
    codfil        integer       DEFAULT 0,
    dtstatus      timestamp(0)  DEFAULT localtimestamp
);
CREATE INDEX davpre_emissao_idx ON davpre (emissao);
CREATE INDEX davpre_codoff_idx ON davpre (codoff);
CREATE INDEX davpre_resp_idx ON davpre (resp);
CREATE INDEX davpre_nvenda_idx ON davpre (nvenda);
CREATE INDEX davpre_devoluc_idx ON davpre (devoluc) WHERE devoluc IS NOT NULL;
CREATE INDEX davpre_posicao_operacao_idx ON davpre (posicao, operacao);

-- Lines of a DAV or pre-sale.
CREATE TABLE davpre_i (
    codigo        integer       NOT NULL REFERENCES davpre DEFERRABLE INITIALLY DEFERRED,
    seq           integer       NOT NULL,
    codprod       integer       NOT NULL,
    posicao       varchar(1)    NOT NULL DEFAULT 'F', -- F stands, C cancelled
    quant         numeric(18,4) NOT NULL DEFAULT 0,   -- in base units
    unitario      numeric(18,4) NOT NULL DEFAULT 0,
    descacres     numeric(18,4) NOT NULL DEFAULT 0,
    grade         integer       DEFAULT 0,
    cor           integer       DEFAULT 0,
    lote          integer       DEFAULT 0,
    embalagem     integer       DEFAULT 0,
    eanemb        varchar(80),                        -- the package's barcode, units and price; null when sold loose
    fatorean      numeric(18,4),
    precoean      numeric(18,4),
    precoantes    numeric(18,4) NOT NULL DEFAULT 0,   -- before a price by quantity; 0 when none may apply
    encomenda     varchar(1)    NOT NULL DEFAULT 'N', -- S ordered goods, which wait in the store
    recolher      varchar(1)    NOT NULL DEFAULT 'N', -- S or N
    descricao_aux text          DEFAULT '',
    codsup        integer       DEFAULT 0,
    PRIMARY KEY (codigo, seq)
);

-- Employees who share a service line.
CREATE TABLE davpre_if (
    codigo       integer      NOT NULL,
    seq          integer      NOT NULL,
    funario      integer,
    fracao       text         DEFAULT '',
    dtinifracao  timestamp(0),
    dtfimfracao  timestamp(0),
    funario2     integer,
    fracao2      text         DEFAULT '',
    dtinifracao2 timestamp(0),
    dtfimfracao2 timestamp(0)
);
CREATE INDEX davpre_if_codigo_seq_idx ON davpre_if (codigo, seq);

-- Deliveries of a DAV.
CREATE TABLE entrega (
    codigo   integer      PRIMARY KEY,
    davpre   integer      DEFAULT 0,
    posicao  varchar(1)   NOT NULL DEFAULT 'A', -- A scheduled, B partly, N nothing, E only orders, F done, C cancelled
    data     timestamp(0) DEFAULT localtimestamp,
    resp     integer      DEFAULT 0,
    endereco varchar(100) DEFAULT '',
    bairro   varchar(60)  DEFAULT '',
    cidade   integer      DEFAULT 0,            -- cidades
    cep      varchar(10)  DEFAULT '',
    fone     varchar(20)  DEFAULT '',
    obs      text         DEFAULT '',
    coduser  integer      DEFAULT 0,
    codfil   integer      DEFAULT 0,
    dtstatus timestamp(0) DEFAULT localtimestamp
);
CREATE INDEX entrega_davpre_idx ON entrega (davpre);

-- Lines of a delivery.
CREATE TABLE entrega_i (
    codigo        integer       NOT NULL REFERENCES entrega DEFERRABLE INITIALLY DEFERRED,
    seq           integer       NOT NULL,
    codprod       integer       NOT NULL,
    grade         integer       DEFAULT 0,
    cor           integer       DEFAULT 0,
    lote          integer       DEFAULT 0,
    qtfonte       numeric(18,4) NOT NULL DEFAULT 0,
    qtentregar    numeric(18,4) NOT NULL DEFAULT 0,
    qtdevolvida   numeric(18,4) NOT NULL DEFAULT 0,   -- came back, or was taken off the sale
    qtpedida      numeric(18,4),                      -- what was to be delivered before that; null while nothing changed
    flagencomenda varchar(1)    NOT NULL DEFAULT 'N', -- S or N
    codencomenda  integer       DEFAULT 0,            -- estencomenda
    coduser       integer       DEFAULT 0
);
CREATE INDEX entrega_i_codigo_seq_idx ON entrega_i (codigo, seq);

-- The trips that each line of a delivery is split into.
CREATE TABLE entrega_p (
    id           integer       GENERATED BY DEFAULT AS IDENTITY PRIMARY KEY,
    codigo       integer       NOT NULL,
    seq          integer       NOT NULL,
    qt           numeric(18,4) NOT NULL DEFAULT 0,
    devoluc      numeric(18,4) NOT NULL DEFAULT 0,
    posicao      varchar(1)    NOT NULL DEFAULT 'A', -- A scheduled, F delivered, C cancelled
    suspensa     varchar(1)    NOT NULL DEFAULT '0', -- cancelled because its goods came back
    romaneio     integer       DEFAULT 0,            -- at_rneio
    dtprogramado timestamp(0),
    dtentrega    timestamp(0),
    coduser      integer       DEFAULT 0
);
CREATE INDEX entrega_p_codigo_seq_idx ON entrega_p (codigo, seq);

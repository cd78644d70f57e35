/*
 * Maps the rows that the till writes to the columns of their dBase files. Each colunas() ties a
 * column name to a member of its struct, with a width for text where one is given, and builds its
 * list once, on the first call. The callers share that list by reference. The lists pass through
 * ComNomesCurtos() because a dBase field name holds at most ten characters and some names here are
 * longer, such as REDUCAOBASECALCULO.
 */
#include "offline/TabelasMovimento.h"

#include "offline/NomesDbf.h"

const ColunasDbf& MovpdvDbf::colunas()
{
    using L = MovpdvDbf;
    // MOVTO needs its third character for "VE-": at width 2 a cancelled sale would read as "VE", a
    // sale. CHAVEPRI has to hold negative numbers, since pendente is -1 and semCentral is -2.
    static const ColunasDbf lista = ComNomesCurtos({
        {"CHAVEPRI", &L::chavepri},
        {"CODIGO", &L::codigo},
        ColunaDbf("CONTROLE", &L::controle).comoTexto(),
        {"DTSTATUS", &L::dtstatus},
        {"MOVTO", &L::movto, 3},
        {"NCAIXA", &L::ncaixa},
        {"ESPECIE", &L::especie, 2},
        {"VALOR", &L::valor},
        {"CODUSER", &L::coduser},
        {"CODSUP", &L::codsup},
        {"MOTIVO", &L::motivo, L::tamanhoMotivo},
        {"COO", &L::coo},
        {"ECFCOD", &L::ecfcod},
        {"CODFIL", &L::codfil},
        {"CODOP", &L::codop},
        {"FLAG_GR1", &L::flag_gr1, 1},
        {"ASSINATURA", &L::assinatura, 39},
    });
    return lista;
}

const ColunasDbf& VendaDbf::colunas()
{
    using L = VendaDbf;
    // DAVPRES, RESUMOSDAV, DESCTOSDAV and ITEMSESDAV are parallel lists: the same position in each
    // speaks of the same DAV, so an entry added to or removed from one has to change in all four.
    // NFCE_CHAVE has exactly the 44 digits of an NFC-e access key, and a key that lost a digit
    // would identify nothing.
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"MOMENTO", &L::momento, 1},
        {"RESP", &L::resp},
        {"CPFCGC", &L::cpfcgc, 18},
        {"CLIDEP", &L::clidep},
        {"VALOR", &L::valor},
        {"DESCACRES", &L::descacres},
        {"CONDICAO", &L::condicao, 1},
        {"CODSUP", &L::codsup},
        {"TABPRECO", &L::tabpreco},
        {"CANCELADO", &L::cancelado},
        {"VENDOR", &L::vendor},
        {"ITEMSE", &L::itemse},
        {"CODINTERNO", &L::codinterno},
        {"DAVPRE", &L::davpre},
        {"DAVPRES", &L::davpres},
        {"RESUMOSDAV", &L::resumosdav},
        {"DESCTOSDAV", &L::desctosdav},
        {"ITEMSESDAV", &L::itemsesdav},
        {"OBS", &L::obs, VendaDbf::tamanhoObs},
        ColunaDbf("ENTREGA", &L::entrega).simNao(),
        {"TROCO", &L::troco},
        {"REPTANTE", &L::reptante},
        {"PLANOVE", &L::planove},
        {"NPARCELAS", &L::nparcelas},
        {"ASSINATURA", &L::assinatura, 39},
        {"NFCE_NUM", &L::nfce_num},
        {"NFCE_SER", &L::nfce_ser},
        ColunaDbf("NFCE_CHAVE", &L::nfce_chave, 44).semCorte(),
        {"NFCE_NPROT", &L::nfce_nprot, 18},
        {"NFCE_AMB", &L::nfce_amb, 1},
        {"NFCE_CSTAT", &L::nfce_cstat, 3},
        {"NFCE_MOTIVO", &L::nfce_motivo, 100},
        {"NFCE_DTHORA", &L::nfce_dthora},
    });
    return lista;
}

const ColunasDbf& ItemDbf::colunas()
{
    using L = ItemDbf;
    // CODTRIB fits both forms it can take: one digit of origin plus two of CST, or the three
    // digits of a CSOSN. DAVPRE is a flag here, although VendaDbf has a number under that name;
    // the line's number is in NDAVPRE. ITEM is negative on a cancelled line, so its sign has to
    // survive storage.
    static const ColunasDbf lista = ComNomesCurtos({
        {"NVENDA", &L::nvenda},
        {"ITEM", &L::item},
        {"CODIGO", &L::codigo},
        {"EAN", &L::ean, 80},
        {"NOME", &L::nome, 120},
        {"UN", &L::un, 6},
        {"QUANT", &L::quant},
        {"VENDA", &L::venda},
        {"DESCTO", &L::descto},
        {"SUBTOTAL", &L::subtotal},
        {"CST", &L::cst, 1},
        {"ICMS", &L::icms},
        {"CODUSER", &L::coduser},
        {"CODSUP", &L::codsup},
        {"DESCITEM", &L::descitem},
        {"ECFCOD", &L::ecfcod},
        {"ECFCOO", &L::ecfcoo},
        {"GRADE", &L::grade},
        {"COR", &L::cor},
        {"LOTE", &L::lote},
        ColunaDbf("DAVPRE", &L::davpre).simNao(),
        {"NDAVPRE", &L::ndavpre},
        {"PRECOANTES", &L::precoantes},
        {"EMBALAGEM", &L::embalagem},
        ColunaDbf("ENCOMENDA", &L::encomenda).simNao(),
        {"ALIQFCP", &L::aliqfcp},
        {"REDUCAOBASECALCULO", &L::reducaobasecalculo},
        {"BASENFCE", &L::basenfce},
        {"TIPO", &L::tipo, 2},
        {"IBPT_APROX", &L::ibpt_aprox},
        {"CEST", &L::cest, 7},
        {"NCM", &L::ncm, 8},
        {"ORIGEM", &L::origem, 1},
        {"ALIQPIS", &L::aliqpis},
        {"ALIQCOFINS", &L::aliqcofins},
        {"CSTSAIDA", &L::cstsaida, 2},
        {"CODTRIB", &L::codtrib, 3},
        {"CFOP", &L::cfop, 4},
    });
    return lista;
}

const ColunasDbf& ItemFuncionarioDbf::colunas()
{
    using L = ItemFuncionarioDbf;
    // CODIGO and SEQ together point to a line of ItemDbf, where the same pair is called NVENDA and
    // ITEM.
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"SEQ", &L::seq},
        {"FUNARIO", &L::funario},
        {"FUNARIO2", &L::funario2},
    });
    return lista;
}

const ColunasDbf& ReceberDbf::colunas()
{
    using L = ReceberDbf;
    // TRANSF is a bool here but a one-character text in EcfOpDbf, so code that marks rows as
    // exported cannot treat the two alike.
    static const ColunasDbf lista = ComNomesCurtos({
        {"TRANSF", &L::transf},
        {"CODIGO", &L::codigo},
        ColunaDbf("DOCTO", &L::docto, 15).semCorte().pesquisavel("Documento"),
        {"PARCELA", &L::parcela},
        ColunaDbf("VENCTO", &L::vencto).pesquisavel("Vencimento"),
        {"VALOR", &L::valor},
        {"CHBANCO", &L::chbanco},
        {"CHAGENCIA", &L::chagencia, 10},
        {"CHCONTA", &L::chconta, 20},
        {"CHCPFCGC", &L::chcpfcgc, 18},
        {"ASSINATURA", &L::assinatura, 39},
    });
    return lista;
}

const ColunasDbf& RecCtDbf::colunas()
{
    using L = RecCtDbf;
    // PARCELA is the number of instalments, so a payment in 3 instalments has PARCELA 3 in its
    // row.
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"ADM", &L::adm},
        {"AUTORIZA", &L::autoriza, 40},
        {"PARCELA", &L::parcela},
        {"VALOR", &L::valor},
    });
    return lista;
}

const ColunasDbf& CreditoDbf::colunas()
{
    using L = CreditoDbf;
    // CONTROLE is an int in memory and is marked comoTexto(), as in MovpdvDbf; both columns hold
    // the cash period, so keep the two alike.
    static const ColunasDbf lista = ComNomesCurtos({
        {"NCAIXA", &L::ncaixa},
        ColunaDbf("CONTROLE", &L::controle).comoTexto(),
        {"NVENDA", &L::nvenda},
        {"CODUSER", &L::coduser},
        {"CODCREDITO", &L::codcredito},
        {"VALOR", &L::valor},
    });
    return lista;
}

const ColunasDbf& EntregaDbf::colunas()
{
    using L = EntregaDbf;
    // OBS takes its width from VendaDbf, so a sale's note fits here whole, even if that constant
    // changes.
    static const ColunasDbf lista = ComNomesCurtos({
        {"NVENDA", &L::nvenda},
        {"DTSTATUS", &L::dtstatus},
        {"RESP", &L::resp},
        {"ENDERECO", &L::endereco, L::larguraEndereco},
        {"BAIRRO", &L::bairro, L::larguraBairro},
        {"REFERENCIA", &L::referencia, L::larguraReferencia},
        {"REFCIA", &L::refcia, L::larguraCarregamento},
        {"OBS", &L::obs, VendaDbf::tamanhoObs},
        {"CODUSER", &L::coduser},
        {"TEL1", &L::tel1, L::larguraTelefone},
        {"TEL2", &L::tel2, L::larguraTelefone},
        {"COMPLEMENTO", &L::complemento, L::larguraComplemento},
    });
    return lista;
}

const ColunasDbf& EcfOpDbf::colunas()
{
    using L = EcfOpDbf;
    // Two characters are enough for MOVTO here, because each code of MovtoEcf has two letters,
    // unlike those of MovtoCaixa.
    static const ColunasDbf lista = ComNomesCurtos({
        {"COO", &L::coo},
        {"CCF", &L::ccf},
        {"ECFCOD", &L::ecfcod},
        {"GNF", &L::gnf},
        {"GRG", &L::grg},
        {"CDC", &L::cdc},
        {"MOVTO", &L::movto, 2},
        {"DATA", &L::data},
        {"TRANSF", &L::transf, 1},
    });
    return lista;
}

const ColunasDbf& UltregDbf::colunas()
{
    using L = UltregDbf;
    // A register's name has to fit in 20 characters.
    static const ColunasDbf lista = ComNomesCurtos({
        {"NOME", &L::nome, 20},
        {"VALOR", &L::valor},
    });
    return lista;
}

/*
 * Defines the columns of the reference tables: for each one its name, the member that holds it, a
 * length for text, and a heading where the column is searched or displayed. Each list is built on
 * the first call and lives until the program ends, so the references handed out stay valid. The
 * same lists serve to write a package and to check a received one, which means that a changed
 * name, type or length affects both the publisher and the tills. `ComNomesCurtos` changes only the
 * names in the files; queries and messages use the full ones.
 */
#include "offline/TabelasCadastro.h"

#include "offline/NomesDbf.h"

// A product has one row per barcode, so CODIGO repeats and does not identify a row by itself.
// REDUCAOBASECALCULO is the one name here that is shortened, to REDUCAOBAS.
const ColunasDbf& EstcodDbf::colunas()
{
    using L = EstcodDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("NOME", &L::nome, 120).pesquisavel("Descrição"),
        ColunaDbf("UN", &L::un, 6).exibida("Un."),
        ColunaDbf("VENDA", &L::venda).exibida("Preço Un."),
        ColunaDbf("EAN", &L::ean, 80).pesquisavel("Cód.Barras"),
        ColunaDbf("FATOREAN", &L::fatorean).exibida("Fator"),
        {"UNEAN", &L::unean, 6},
        {"DIFVENDA", &L::difvenda},
        ColunaDbf("CODAUX1", &L::codaux1, 15).pesquisavel("Cód.Aux.1"),
        ColunaDbf("CODAUX2", &L::codaux2, 15).pesquisavel("Cód.Aux.2"),
        ColunaDbf("CODAUX3", &L::codaux3, 15).pesquisavel("Cód.Aux.3"),
        {"DESCCOMP", &L::desccomp, 250},
        {"TIPO", &L::tipo, 2},
        {"BALANCA", &L::balanca},
        {"COMPESO", &L::compeso},
        {"PESOB", &L::pesob},
        {"QNTINT", &L::qntint},
        {"MULTIPLO", &L::multiplo},
        {"DESCITEM", &L::descitem},
        {"DESCPLANO", &L::descplano},
        {"DESCMAXIT", &L::descmaxit},
        {"LOTE", &L::lote},
        {"GRADECOR", &L::gradecor},
        {"CHKFUNARIO", &L::chkfunario},
        {"SELINK", &L::selink},
        {"IAT", &L::iat, 1},
        {"CST", &L::cst, 1},
        {"ICMS", &L::icms},
        {"ALIQFCP", &L::aliqfcp},
        {"REDUCAOBASECALCULO", &L::reducaobasecalculo},
        {"CEST", &L::cest, 7},
        {"NCM", &L::ncm, 8},
        {"ORIGEM", &L::origem, 1},
        {"ALIQPIS", &L::aliqpis},
        {"ALIQCOFINS", &L::aliqcofins},
        {"CSTSAIDA", &L::cstsaida, 2},
        {"IBPT", &L::ibpt},
    });
    return lista;
}

// A product's row in a table is found by CODPROD and PLANOVE together. None of the columns is
// text, so none takes a length.
const ColunasDbf& TabPrecoDbf::colunas()
{
    using L = TabPrecoDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODPROD", &L::codprod},
        {"PLANOVE", &L::planove},
        {"VENDA", &L::venda},
        {"PROMOCV", &L::promocv},
        {"PROMOCDT1", &L::promocdt1},
        {"PROMOCDT2", &L::promocdt2},
    });
    return lista;
}

// No column gives a rank, so the order of the rows carries it: the first running promotion of a
// product is the one that holds. The query's order must survive into the file.
const ColunasDbf& IpromocDbf::colunas()
{
    using L = IpromocDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODPROD", &L::codprod},
        {"PROMOCV", &L::promocv},
        {"DATA1", &L::data1},
        {"DATA2", &L::data2},
        {"PLANOVE", &L::planove},
    });
    return lista;
}

// Each row applies from its QUANT up to the next one. With rows for 10 and 50, a sale of 12 falls
// under the row for 10, which works only while the rows stay in ascending order.
const ColunasDbf& PrecoPorQuantDbf::colunas()
{
    using L = PrecoPorQuantDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODPROD", &L::codprod},
        {"QUANT", &L::quant},
        {"VALOR", &L::valor},
        {"PERCDESC", &L::percdesc},
    });
    return lista;
}

// CODIGO is the product's, and repeats for each condition that it is sold in; NOME tells them
// apart.
const ColunasDbf& EstsitDbf::colunas()
{
    using L = EstsitDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"NOME", &L::nome, 40},
        {"FATORVND", &L::fatorvnd},
    });
    return lista;
}

// One list serves `grade`, `cor` and `funario`, so a change here alters the format of all three
// files.
const ColunasDbf& CodigoNomeDbf::colunas()
{
    using L = CodigoNomeDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("NOME", &L::nome, 60).pesquisavel("Nome"),
    });
    return lista;
}

// SENHA is a hash, and one that lost its last characters would match no password; hence
// `semCorte`, where a name or an address can do without it.
const ColunasDbf& ClienteDbf::colunas()
{
    using L = ClienteDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("NOME", &L::nome, 60).pesquisavel("Nome"),
        ColunaDbf("CPFCGC", &L::cpfcgc, 18).pesquisavel("CPF/CNPJ"),
        {"INSCESTRG", &L::inscestrg, 20},
        {"POSICAO", &L::posicao, 1},
        {"LIMITE", &L::limite},
        ColunaDbf("ENDERECO", &L::endereco, 60).exibida("Endereço"),
        {"NUMERO", &L::numero},
        {"COMPLEM", &L::complem, 60},
        {"BAIRRO", &L::bairro, 60},
        ColunaDbf("CIDADE", &L::cidade, 60).exibida("Cidade"),
        {"ESTADO", &L::estado, 2},
        {"CEP", &L::cep, 10},
        ColunaDbf("FONE1", &L::fone1, 20).exibida("Telefone"),
        ColunaDbf("SENHA", &L::senha, 254).semCorte(),
        {"SEGTO", &L::segto},
        {"REFCIA", &L::refcia, 100},
        {"IBGE", &L::ibge},
        {"PLANOVE", &L::planove},
        {"VENDOR", &L::vendor},
    });
    return lista;
}

// The flags have the opposite sense to those of `PlanoveDbf`: here true blocks, there false does.
// In both, a row with its defaults blocks nothing.
const ColunasDbf& CliSegtoDbf::colunas()
{
    using L = CliSegtoDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"CC", &L::cc},
        {"CH", &L::ch},
        {"TK", &L::tk},
        {"DESCVND", &L::descvnd},
        {"VMINDESC", &L::vmindesc},
    });
    return lista;
}

// One row per permitted pair: a segment that may use three price tables has three rows.
const ColunasDbf& CliSegtoTabDbf::colunas()
{
    using L = CliSegtoTabDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CLISEGTO", &L::clisegto},
        {"TABELA", &L::tabela},
    });
    return lista;
}

// Sale plans and price tables share this file and its codes; TABPRECO tells one from the other, so
// a search that wants only one kind has to filter by it.
const ColunasDbf& PlanoveDbf::colunas()
{
    using L = PlanoveDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("NOME", &L::nome, 40).pesquisavel("Nome"),
        {"MODALIDADE", &L::modalidade, 1},
        {"DESCMAXP", &L::descmaxp},
        {"ENTRADA", &L::entrada},
        {"DIASPRAZO", &L::diasprazo},
        ColunaDbf("NPARCELAS", &L::nparcelas).exibida("Parcelas"),
        {"NDIASPARC", &L::ndiasparc},
        {"PREFIXOREC", &L::prefixorec, 2},
        {"DESCACRESI", &L::descacresi},
        {"TABPRECO", &L::tabpreco},
        {"DN", &L::dn},
        {"TK", &L::tk},
        {"CR", &L::cr},
        {"CH", &L::ch},
        {"CT", &L::ct},
        {"CC", &L::cc},
        {"DESCMAXI", &L::descmaxi},
        {"NPARCSUP", &L::nparcsup},
        {"DESCMAXSUP", &L::descmaxsup},
    });
    return lista;
}

// Rows are found by the state's two letters and not by a number.
const ColunasDbf& AliqDbf::colunas()
{
    using L = AliqDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"ESTADO", &L::estado, 2},
        {"INTERUF", &L::interuf},
    });
    return lista;
}

// OP can come empty from an older copy, so code that reads it must not take empty to mean credit.
const ColunasDbf& AdmcDbf::colunas()
{
    using L = AdmcDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("NOME", &L::nome, 40).pesquisavel("Nome"),
        {"CODFIL", &L::codfil},
        {"OP", &L::op, 1},
    });
    return lista;
}

// The search goes from brand to administrator: IDBANDTEF is the key, and CODIGO, the answer, may
// repeat.
const ColunasDbf& TefAdmcDbf::colunas()
{
    using L = TefAdmcDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"IDBANDTEF", &L::idbandtef},
    });
    return lista;
}

// PESSOA holds the customer's code, not the name, and is displayed without being a search column;
// CODIGO, MODELO and PLACA are.
const ColunasDbf& ItemSeDbf::colunas()
{
    using L = ItemSeDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        ColunaDbf("CODIGO", &L::codigo).pesquisavel("Código"),
        ColunaDbf("PESSOA", &L::pessoa).exibida("Cliente"),
        ColunaDbf("MODELO", &L::modelo, 60).pesquisavel("Modelo"),
        ColunaDbf("PLACA", &L::placa, 8).pesquisavel("Placa"),
    });
    return lista;
}

// COD1 is kept exactly as stored, since a record cut short could no longer be read back whole;
// this is why it is `semCorte`.
const ColunasDbf& UsuarioDbf::colunas()
{
    using L = UsuarioDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"NOME", &L::nome, 40},
        ColunaDbf("COD1", &L::cod1, 3810).semCorte(),
    });
    return lista;
}

// The certificate and token columns are `semCorte`, because part of either is useless for issuing
// an NFC-e. ENQUADFISCO is ENQUADFISC in the file. A column added here reaches the session only
// when the functions that copy a store's row field by field copy it too.
const ColunasDbf& FilialDbf::colunas()
{
    using L = FilialDbf;
    static const ColunasDbf lista = ComNomesCurtos({
        {"CODIGO", &L::codigo},
        {"NOME", &L::nome, 60},
        {"FANTASIA", &L::fantasia, 60},
        {"CNPJ", &L::cnpj, 18},
        {"INSCEST", &L::inscest, 20},
        {"INSCM", &L::inscm, 20},
        {"ENDERECO", &L::endereco, 60},
        {"NUMERO", &L::numero},
        {"COMPLEM", &L::complem, 60},
        {"BAIRRO", &L::bairro, 60},
        {"IBGE", &L::ibge},
        {"MUNICIPIO", &L::municipio, 60},
        {"UF", &L::uf, 2},
        {"CEP", &L::cep, 10},
        {"FONE", &L::fone, 20},
        {"ENQUADFISCO", &L::enquadfisco},
        ColunaDbf("CERT_NFCE", &L::cert_nfce, 254).semCorte(),
        {"CERT_TIPO", &L::cert_tipo, 2},
        ColunaDbf("TOKEN_NFCE", &L::token_nfce, 254).semCorte(),
        {"IDTOKEN", &L::idtoken, 10},
    });
    return lista;
}

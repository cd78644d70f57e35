#pragma once

#include "core/CondicaoPagto.h"
#include "platform/dbase/ColunaDbf.h"

// The till's copies of central tables, which come in the package. Each member is the column of its name.

/// `estcod`: an active product under one of its barcodes. Every product has a row for its own unit, which comes
/// first, with an empty `ean` when that unit has no barcode.
struct EstcodDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    QString un;
    Currency venda; ///< The standard price of one unit, before `difvenda` and `fatorean`.
    QString ean;
    Currency fatorean; ///< Units in the package; 1 or less for the unit itself.
    QString unean;     ///< The package's unit.
    Currency difvenda; ///< Percent added to the package's price.
    QString codaux1;
    QString codaux2;
    QString codaux3;
    QString desccomp;
    QString tipo; ///< 09 is a service.
    bool balanca = false;
    bool compeso = false; ///< Its weight is compared on the scale.
    Currency pesob;
    bool qntint = false; ///< Sold in whole quantities only.
    Currency multiplo;
    bool descitem = false;   ///< Accepts an item discount.
    bool descplano = false;  ///< Follows the rate of the price table.
    Currency descmaxit;      ///< The largest item discount of its subgroup, in percent.
    bool lote = false;       ///< Kept by lot.
    bool gradecor = false;   ///< Stocked by size and colour.
    bool chkfunario = false; ///< A service that requires an employee.
    int selink = 0;          ///< The service sold with it.
    QString iat;             ///< A rounds, T truncates.
    QString cst;             ///< T, I, N or F.
    Currency icms;
    Currency aliqfcp;
    Currency reducaobasecalculo;
    QString cest;
    QString ncm;
    QString origem;
    Currency aliqpis;
    Currency aliqcofins;
    QString cstsaida; ///< The PIS/COFINS situation.
    Currency ibpt;    ///< The approximate tax burden, in percent.

    static const ColunasDbf& colunas();
};

/// `tabpreco`: a product's own price, and promotion, in a price table.
struct TabPrecoDbf : LinhaDbf {
    int codprod = 0;
    int planove = 0;
    Currency venda; ///< 0 follows the table's rate.
    Currency promocv;
    QDateTime promocdt1;
    QDateTime promocdt2;

    static const ColunasDbf& colunas();
};

/// `ipromoc`: a promotion of this store that had not ended when the package was made. Of a product's running ones,
/// the first holds.
struct IpromocDbf : LinhaDbf {
    int codprod = 0;
    Currency promocv;
    QDateTime data1;
    QDateTime data2;
    int planove = 0; ///< The plan that it was typed for, which holds only without a plan; 0 for the shop's own.

    static const ColunasDbf& colunas();
};

/// `est_precoporquant`: the unit price from a quantity on. A product's rows come in ascending quantity.
struct PrecoPorQuantDbf : LinhaDbf {
    int codprod = 0;
    Currency quant;
    Currency valor;
    Currency percdesc; ///< Its discount on the unit price; 0 leaves it at `valor`.

    static const ColunasDbf& colunas();
};

/// `estsit`: a condition that a product is sold in. A product's rows come in name order.
struct EstsitDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    Currency fatorvnd; ///< Percent over the price.

    static const ColunasDbf& colunas();
};

/// `grade`, `cor` and `funario`: a size, a colour or an active employee.
struct CodigoNomeDbf : LinhaDbf {
    int codigo = 0;
    QString nome;

    static const ColunasDbf& colunas();
};

/// `cliente`: a customer.
struct ClienteDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    QString cpfcgc;
    QString inscestrg;
    QString posicao; ///< `PosicaoCliente`.
    Currency limite;
    QString endereco;
    int numero = 0;
    QString complem;
    QString bairro;
    QString cidade;
    QString estado;
    QString cep;
    QString fone1;
    QString senha; ///< The hash of the purchase password.
    int segto = 0;
    QString refcia;
    int ibge = 0;
    int planove = 0;
    int vendor = 0; ///< The usual seller.

    static const ColunasDbf& colunas();
};

/// `clisegto`: a customer segment. A true flag blocks that species.
struct CliSegtoDbf : LinhaDbf {
    int codigo = 0;
    bool cc = false;
    bool ch = false;
    bool tk = false;
    Currency descvnd;  ///< The automatic discount, in percent.
    Currency vmindesc; ///< The smallest sale that earns it.

    static const ColunasDbf& colunas();
};

/// `clisegtotab`: a price table that a segment may use.
struct CliSegtoTabDbf : LinhaDbf {
    int clisegto = 0;
    int tabela = 0;

    static const ColunasDbf& colunas();
};

/// `planove`: a sale plan or price table. A false species flag blocks that species.
struct PlanoveDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    QString modalidade;
    Currency descmaxp;
    Currency entrada;
    int diasprazo = 0;
    int nparcelas = 0;
    int ndiasparc = 0;
    QString prefixorec;
    Currency descacresi;
    bool tabpreco = false; ///< It is a price table.
    bool dn = true;
    bool tk = true;
    bool cr = true;
    bool ch = true;
    bool ct = true;
    bool cc = true;
    Currency descmaxi;
    int nparcsup = 0;
    Currency descmaxsup;

    bool aPrazo() const { return modalidade == Modalidade::aPrazo; }
    static const ColunasDbf& colunas();
};

/// `aliq`: a state's interstate ICMS rate.
struct AliqDbf : LinhaDbf {
    QString estado;
    Currency interuf;

    static const ColunasDbf& colunas();
};

/// `admc`: a card administrator.
struct AdmcDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    int codfil = 0; ///< 0 serves every store.
    QString op;     ///< "D" for debit; empty in a copy of before it had this.

    static const ColunasDbf& colunas();
};

/// `sys_tefadmc`: the administrator of a card brand.
struct TefAdmcDbf : LinhaDbf {
    int codigo = 0;
    int idbandtef = 0;

    static const ColunasDbf& colunas();
};

/// `itemse`: a customer's vehicle or animal.
struct ItemSeDbf : LinhaDbf {
    int codigo = 0;
    int pessoa = 0;
    QString modelo;
    QString placa;

    static const ColunasDbf& colunas();
};

/// `usuario`: who may log in and release operations while off-line.
struct UsuarioDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    QString cod1; ///< The rights record, in its stored form.

    static const ColunasDbf& colunas();
};

/// `filiais`: a store, with all that its NFC-e needs. Only the package's own store carries its secrets.
struct FilialDbf : LinhaDbf {
    int codigo = 0;
    QString nome;
    QString fantasia;
    QString cnpj;
    QString inscest;
    QString inscm;
    QString endereco;
    int numero = 0;
    QString complem;
    QString bairro;
    int ibge = 0;
    QString municipio;
    QString uf;
    QString cep;
    QString fone;
    int enquadfisco = 3; ///< 1 Simples, 2 Simples over the sub-limit, 3 normal.
    QString cert_nfce;
    QString cert_tipo;
    QString token_nfce; ///< The security code of the QR code.
    QString idtoken;

    static const ColunasDbf& colunas();
};

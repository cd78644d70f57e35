#pragma once

#include "core/Filial.h"

/// The document's customer or supplier. Numbers and documents hold digits only.
struct tEscrit_Resp {
    int codigo = 0;
    QString nome, endereco, numero, complem, bairro, cidade, uf, cep, cpfcgc, inscestrg;
};

/// The column of the entry book that a purchased item goes to.
enum class Codre { NaoDecidido, Tributado, Isento, Outros };

struct tEscrit_Itens {
    int item = 0; ///< From 1.
    int codprod = 0;
    QString nome, un;
    QString tipo;         ///< The item type, the key of the fiscal rules.
    QString tributo;      ///< The product's tax situation on exits: T, I, N or F.
    Currency aliqIcmsCad; ///< The product's own rate; 0 unless it is taxed.
    QString codncm;
    Currency quant, unitario;
    Currency fator = 1; ///< Of a purchase: how many of the product's units each one bought holds.
    Currency desconto, seguro, frete, outros;
    int cfop = 0; ///< The one it is booked under.
    QString cst;  ///< Origin and CST, or a CSOSN.
    Currency vBcIcms, aliqIcms, vIcms;
    Currency vIcmsDif;   ///< Deferred.
    Currency vIcmsDeson; ///< Relieved.
    Currency mvaSt, vBcSt, vSt;
    QString cstPis, cstCofins;
    Currency vBcPis, aliqPis, vBcCofins, aliqCofins, vPis, vCofins;
    std::optional<Currency> basePisDaNota; ///< What our own exit states for both, in place of the total.
    Currency vFcp;                         ///< Of a purchase.
    Currency pRedBc;                       ///< Of an NFC-e.
    QString naturezaPis;
    Currency vIpi;
    Codre codre = Codre::NaoDecidido;
    Currency vProduto; ///< Quantity times price.
    Currency vTotal;
    int contaContabil = 0;
    std::optional<Currency> vProdutoDaNota; ///< What an imported purchase says in place of quantity times price.

    /// One of our own exits under CST 03: its base is a quantity, and its rates are amounts.
    bool pisPorUnidade() const { return cstPis == "03" && basePisDaNota; }
    Currency valorDosProdutos() const { return vProdutoDaNota.value_or(RoundToCurr(2, quant * unitario)); }
};

/// A line of the book: the items of one CFOP and ICMS rate.
struct tEscrit_Totalizadores {
    int codfisco = 0; ///< The CFOP.
    QString tipoAliq = "I";
    Currency baseCalc, aliq;
    Currency tributado; ///< The ICMS itself.
    Currency isento, outros, ipi;
};

/// An NFC-e, an invoice or a purchase as the fiscal books see it.
struct tEscrit_Registro {
    int codigo = 0; ///< Of the sale, invoice or purchase.
    tMdlFilial filial;
    int crt = 0;      ///< The issuer's tax regime.
    QString emitente; ///< "P" ours, "T" a third party's.
    QString operacao; ///< "E" entry, "S" exit.
    int numero = 0;
    QString especie; ///< The model, such as "65".
    QString serie;
    QDateTime dtEmissao, dtEntrada;
    Currency vContabil; ///< The total that it declares.
    QString chave;
    QString nfeSit;    ///< `SituacaoNFe`, but "V" for an authorised NFC-e.
    QString posicao;   ///< "F" in force, "C" not.
    QString modoFrete; ///< Who pays the freight, as the document says, "9" for none; empty when it is not known.

    // The sums of the items.
    Currency vBcIcms, vIcms, vBcSt, vSt, vIpi;
    Currency vDesconto, vOutros, vFrete, vSeguro, vMercadoria;
    Currency vBcPis, vPis, vBcCofins, vCofins;

    Currency vIcmsDeson; ///< Relieved ICMS, which the declared total leaves out.
    tEscrit_Resp resp;
    QList<tEscrit_Itens> itens;
    QList<tEscrit_Totalizadores> totalizadores;

    bool entrada() const { return operacao == "E"; }
    /// An entry's whole CFOP from its last three digits: 1 from the store's own state, 2 from another.
    int cfopDeEntrada(int operacaoFiscal) const { return (resp.uf == filial.cidade.uf ? 1000 : 2000) + operacaoFiscal; }
};

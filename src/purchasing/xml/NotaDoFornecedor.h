#pragma once

#include "purchasing/recebimento/Recebimento.h"

// A supplier's NF-e as its file has it. Texts are in capitals, and an amount that is absent is 0.

/// The issuer or the addressee.
struct ParteDaNota {
    QString cpfCnpj; ///< Punctuated.
    QString nome, ie, email;
    QString logradouro, numero, bairro, cidade, uf, cep, fone;
    int ibge = 0;

    /// Street, district and city on one line.
    QString endereco() const;
};

/// The item's one ICMS group, whatever its name.
struct IcmsDaNota {
    QString orig, cst, csosn;
    Currency pRedBC, vBC, pICMS, vICMS, pDif, vICMSDif;
    Currency pRedBCST, pMVAST, vBCST, vICMSST, pFCPST;
    std::optional<Currency> vFCPST;
    Currency pCredSN, vCredICMSSN;
    Currency vICMSDeson;
    QString motDesICMS;
    std::optional<bool> deduzDeson; ///< Whether the relief comes off the total; older invoices do not say.
};

struct ItemDoFornecedor {
    int nItem = 0;
    QString cProd, xProd, ncm, cest, cfop, uCom;
    QString cEan; ///< As written; empty for "SEM GTIN".
    Currency qCom, vUnCom, vProd, vDesc, vFrete, vSeg, vOutro;
    /// The unit that it is taxed by, which may be the piece of a box.
    QString uTrib, cEanTrib;
    Currency qTrib, vUnTrib;
    Currency pIpi, vIpi, vPis, vCofins;
    IcmsDaNota icms;
};

struct NotaDoFornecedor {
    XmlDaCompra xml;
    QString chave;
    QString modelo, serie, natureza;
    int numero = 0;
    QDate emissao;
    QStringList referidas; ///< The access keys of the notes that it refers to.
    bool aPrazo = false;   ///< It has an instalment that falls due after its issue.
    int crt = 3;
    ParteDaNota emitente, destinatario;
    std::vector<ItemDoFornecedor> itens; ///< By their numbers.
    TotaisDaCompra totais;
    QString modoFrete; ///< modFrete.
    Currency semCampo; ///< What the total holds and a receipt has no field for: import duty, returned IPI, services.
};

/// Reads an authorised invoice, of layout 3.10 or 4.00. Any other file is refused with the reason, and so is a trial
/// invoice once this shop issues real ones. Neither its schema nor its signature is checked.
NotaDoFornecedor LeNotaDoFornecedor(const QString& arquivo);

/// Tells the operator when the invoice is addressed to another company.
void AvisaSeDeOutraEmpresa(const NotaDoFornecedor& nota);

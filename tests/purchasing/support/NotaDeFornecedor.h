#pragma once

#include "platform/Currency.h"
#include "platform/Relogio.h"

#include <vector>

/// A line of a `NotaDeFornecedor`. Its groups are written as "name tag=value tag=value...", in the layout's order.
/// A service has "ISSQN" in place of its ICMS group.
struct ItemDeFornecedor {
    QString cProd = "P1";
    QString cEan = "7899900000011"; ///< Product 1's.
    QString xProd = "Café torrado";
    QString cfop = "5102";
    Currency quant = 1;
    QString unitario = "100.00"; ///< With up to ten decimals.
    Currency vProd = 100;
    QString encargos; ///< Of vFrete, vSeg, vDesc and vOutro: "vSeg=2.00".
    QString icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=100.00 pICMS=18.00 vICMS=18.00";
    QString ipi; ///< "vBC=100.00 pIPI=5.00 vIPI=5.00"
    QString ncm = "09012100";
    QString cest;
    bool noTotal = true;
    QString uCom = "UN";
    Currency pecas = 1; ///< In each; it is taxed by them.
    QString eanPeca;    ///< The piece's own barcode, if it has another than the package.
    QString uTrib = "UN";
};

/// Writes a supplier's authorised NF-e to the demonstration shop, with the totals that its lines add up to.
/// The signature is only well-formed.
struct NotaDeFornecedor {
    std::vector<ItemDeFornecedor> itens{{}};
    int numero = 4321;
    int serie = 1;
    int crt = 3;
    QDate emissao = Hoje();
    QDate vencimento; ///< Of its one instalment; invalid for none.
    int tpAmb = 2;    ///< 1 for a real invoice.
    QString versao = "4.00";
    QString emitente = "88999000000198"; ///< A CNPJ or a CPF that the shop does not know.
    QString destinatario = "11222333000181";
    int cStat = 100;
    QString xMotivo = "Autorizado o uso da NF-e";
    bool deduzDesoneracao = true;
    Currency vII, vIPIDevol;
    QStringList referidas; ///< The keys of the notes that it refers to.

    QString chave() const;
    /// The NFe element alone.
    QString nfe() const;
    /// The `nfeProc`, without a declaration.
    QString xml() const;
    /// Writes it as UTF-8, and answers the file.
    QString grava(const QString& arquivo) const;
    /// What xmllint says against the official schema: nothing when it is valid, or when the schemas are missing.
    QString queixasDoEsquema() const;
};

/// 300 of product 1, by barcode, and 10 of "AB-100", under substitution, from a new supplier: 2.206,54.
NotaDeFornecedor NotaDeCampinas();

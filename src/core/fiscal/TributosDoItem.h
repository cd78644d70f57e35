#pragma once

#include "platform/Currency.h"

#include <QString>

// An item's taxes where nothing has decided them yet: no fiscal rule (`estcfop`), no code of the product's own
// (`estout`) and no document. Once a document says what an item carries, that is stored and read, never asked here
// again.

/// The ICMS of a product on its sale, from its registry or as a sale recorded it. Rates are percentages.
struct IcmsDoProduto {
    QString letra;  ///< `SituacaoTributaria`. Any other counts as not taxed.
    QString origem; ///< "0" to "8"; any other counts as "0".
    Currency aliquota;
    Currency aliqFcp;
    Currency reducao; ///< Of the base.
};

/// The origin digit that a document states.
QString fisco_Origem(const QString& cadastrada);

/// The item's tax code: the CSOSN alone for a store in the Simples Nacional, else the origin and the CST.
QString fisco_CodigoDoItem(const IcmsDoProduto& produto, bool simples);

/// In cents. The ICMS does not include the poverty fund (FCP), which has the same base.
struct IcmsDoItem {
    Currency base;
    Currency icms;
    Currency fcp;

    bool operator==(const IcmsDoItem&) const = default;
};

/// The item's own ICMS, from what the buyer pays for the line. All 0 unless the product is taxed, and in the Simples
/// Nacional.
IcmsDoItem fisco_IcmsDoItem(const IcmsDoProduto& produto, Currency valor, bool simples);

/// The whole CFOP of goods sold at a till, by the product's letter and whether the shop is an industry.
int fisco_CfopDoBalcao(const QString& letra);

/// Of one item. Rates are percentages.
struct PisCofinsDoItem {
    QString cst;
    Currency aliqPis;
    Currency aliqCofins;

    bool operator==(const PisCofinsDoItem&) const = default;
};

/// A sale's: the product's own class, but 49 without rates for a store in the Simples Nacional.
PisCofinsDoItem fisco_PisCofinsDoItem(const PisCofinsDoItem& doProduto, bool simples);

/// Whether a line is a service, which stays out of every invoice and of the books: one of item type 09, or of unit SE.
/// A till gives a service no base, so a till's line of unit SE with a base is goods; an order's line has none to give.
bool ServicoForaDaNota(const QString& tipo, const QString& un, Currency base = 0);

/// A till's line with the taxes that its product had when it was sold.
struct ItemATributar {
    QString tipo;
    QString un;
    Currency base; ///< What the buyer pays for it; 0 for a service.
    IcmsDoProduto icms;
    PisCofinsDoItem pisCofins;
};

/// What the fiscal document of a till's sale says of a line, as `vendai` and the till's own table keep it.
struct TributosDaVenda {
    QString codigo; ///< Empty for a service, which is in no document.
    int cfop = 0;
    PisCofinsDoItem pisCofins;

    bool servico() const { return codigo.isEmpty(); }
};

TributosDaVenda fisco_TributosDaVenda(const ItemATributar& item, bool simples);

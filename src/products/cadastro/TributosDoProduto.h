#pragma once

#include "platform/Banco.h"

// What invoices need to know of a product beyond its own row. Where stores keep their own data, a store's rows come
// before those that serve all.

/// The rates of a sale to another state, in percent.
struct ImpostoInterUF {
    QString uf;
    Currency aliqIcms, aliqFcp, mvaSt;

    bool operator==(const ImpostoInterUF&) const = default;
};

QList<ImpostoInterUF> CarregaImpostosInterUF(Banco& banco, int produto);
/// Adds or updates those states that are not as they were read, and leaves the others.
void GravaImpostosInterUF(Banco& banco, int produto, const QList<ImpostoInterUF>& lidos,
                          const std::vector<ImpostoInterUF>& impostos);
/// Of every store.
void ExcluiImpostoInterUF(Banco& banco, int produto, const QString& uf);

/// The codes of the NF-e of a wholesale order.
struct CfopDeAtacado {
    int cfopTribE = 0, cfopStE = 0; ///< Inside the state: taxed or exempt, and substituted.
    int cfopTribI = 0, cfopStI = 0; ///< To other states.
    QString cst, csosn, cstIpi;
    int cstPisCof = 0;                  ///< A PIS/COFINS class.
    int aliqIcms = 0, aliqIcmsCrt1 = 0; ///< Rate codes, under the normal regime and the Simples Nacional.
    Currency mvaSt, percDiferimento;
};

/// Each begins with its two digits.
QStringList CstsDeIpi();

std::optional<CfopDeAtacado> CarregaCfopDeAtacado(Banco& banco, int produto);
/// For all the stores that have none of their own and, where they keep them, for the current one. Of codes that are
/// there, only those that are not as they were read are written.
void GravaCfopDeAtacado(Banco& banco, int produto, const std::optional<CfopDeAtacado>& lido, const CfopDeAtacado& cfop);
/// Of every store.
void ExcluiCfopDeAtacado(Banco& banco, int produto);

/// A product's codes on other invoices. A CFOP has its four digits, or is empty.
struct TributoNF {
    QString cst;
    QString cfopUf; ///< Inside the state.
    QString cfop;
};

TributoNF CarregaTributoNF(Banco& banco, int produto);
/// Writes what is not as it was read. Throws `CampoRecusado` for a CFOP that is not of its kind.
void GravaTributoNF(Banco& banco, int produto, const TributoNF& lido, const TributoNF& tributo);

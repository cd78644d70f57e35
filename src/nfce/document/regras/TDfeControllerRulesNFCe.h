#pragma once

#include "nfce/document/Versoes.h"

class TDfeXMLDataSetNFCe;

/// Checks a note against the authority's rejection rules, so that it is refused here with the code and message it
/// would get there.
struct TDfeControllerRulesNFCe {
    TDfeXMLDataSetNFCe* DataSet = nullptr;

    /// Beginnings of the ids of the rules to skip, such as "GB09;GW16"; or "only:GB11" to run that rule alone.
    QString ExcecoesDeRegras;
    TVersaoEsquema VersaoEsquema = pl_006n;

    /// Throws `EDfeNFCeRuleException` for the first rule that rejects.
    void Validar() const;

    bool RegraExcluida(const QString& id) const;
};

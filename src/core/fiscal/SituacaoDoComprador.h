#pragma once

#include <QString>

/// Whoever an invoice is made out to, as the registry of customers has them.
struct DadosDoComprador {
    QString cpfCnpj;
    QString inscEst; ///< For an individual, usually an identity card.
    QString uf;
    bool naoContribuinte = false; ///< The registry's "Não Contribuinte".
};

/// What an invoice says of its buyer, and what decides the CFOP and the rate of a sale to another state, and whether
/// the two states share its ICMS.
struct SituacaoDoComprador {
    QString indIEDest = "9";     ///< "1" registered for ICMS, "2" exempt from registration, "9" not a contributor.
    QString inscEst;             ///< The digits of the registration; only with "1".
    bool consumidorFinal = true; ///< indFinal. Always so for "9", as the authority refuses any other pair.

    bool contribuinte() const { return indIEDest != "9"; }

    bool operator==(const SituacaoDoComprador&) const = default;
};

SituacaoDoComprador fisco_SituacaoDoComprador(const DadosDoComprador& comprador);

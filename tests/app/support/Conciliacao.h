#pragma once

#include "nfce/support/SefazDeTeste.h"

#include <set>

/// What only the office did to the tills' sales, each by its till and number.
struct FeitoNoEscritorio {
    using Venda = std::pair<int, int>;

    std::set<Venda> canceladas;
    std::map<Venda, std::map<int, Currency>> trocas; ///< By product, how much more of it the sale has now.
};

/// Fails the test on any difference between the tills in those program folders, the central database, the books, the
/// tax authority and the card network. The tills must be closed down, with their movement exported and confirmed, their
/// pending notes sent, and any fiscal printer's day reduced.
void ConciliaLoja(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz,
                  const FeitoNoEscritorio& escritorio = {});

/// Under the same conditions: follows each sale to its lines, its note's payments and its
/// instalments, and the goods, store credit and returns to the till's rows.
void ConciliaVendaAVenda(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz,
                         const FeitoNoEscritorio& escritorio = {});

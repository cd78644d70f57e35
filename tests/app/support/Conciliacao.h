#pragma once

#include "nfce/support/SefazDeTeste.h"

/// Fails the test on any difference between the tills in those program folders, the central database, the books, the
/// tax authority and the card network. The tills must be closed down, with their movement exported and confirmed, their
/// pending notes sent, and any fiscal printer's day reduced.
void ConciliaLoja(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz);

/// For a shop with one till, under the same conditions: follows each sale to its lines, its note's payments and its
/// instalments, and the goods, store credit and returns to the till's rows.
void ConciliaVendaAVenda(Banco& banco, const QString& pasta, const SefazDeTeste& sefaz);

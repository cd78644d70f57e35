#pragma once

#include "till_state/Caixa.h"

/// Installs a newer package and restores damaged reference tables; then packs the store, when asked to or when tables
/// were replaced. What fails is shown, and the till goes on with the tables it has.
void AtualizaBaseOffLine(Caixa& caixa, bool compactar);

/// The idle till's check. Off-line it only confirms that mode; on-line it takes a package newly published.
void VerificaAtualizacaoOffLine(Caixa& caixa);

/// Opens and packs every table, showing its progress. A table that fails is named, and the others go on.
void CompactaBaseOffLine(BaseOffLine& base);

/// Deletes, once a day, what was exported more than six days ago, with its sales, items and payments. The open cash
/// period stays, whatever its age.
void LimpaBaseOffLine(BaseOffLine& base);

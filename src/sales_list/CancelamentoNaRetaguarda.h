#pragma once

#include "sales_list/ManutencaoNFCe.h"

/// Asks for the release of a supervisor who may cancel sales, naming the sale if it is a single one, and ends the
/// operation without it. Gives the supervisor's code.
int ExigeSupervisorDoCancelamento(Banco& banco, std::optional<int> venda = {});
/// The same for its NFC-e alone, and says so.
int ExigeSupervisorDoCancelamentoDaNFCe(Banco& banco, int venda);

/// Asks before the number of a waiting NFC-e is voided, and ends the operation without a "Sim". A sale that stands
/// would be left without a document; for any other, nothing is asked.
void ConfirmaInutilizacaoDaNFCe(Banco& banco, int venda);

/// Cancels an exported sale: the supervisor, the reason, its NFC-e at the authority, and only then the sale.
/// When the authority refuses, nothing changes. Run again after a failure, it goes on from where it stopped.
void CancelaVendaNaRetaguarda(Banco& banco, tManutencaoNFCe& nfce, int venda);

#pragma once

#include "core/VersaoDeDocumento.h"
#include "sales/Venda.h"

/// Why a DAV may not be of its customer, who has no CPF or CNPJ; empty when it may.
QString FaltaDoClienteDoDav(const tve_Venda& venda);

/// Ends the operation for a DAV or pre-sale that would not be stored. Ask before a supervisor is called to release it.
void ConfereDav(Banco& banco, tve_Venda& venda);

/// Checks and stores a DAV or pre-sale, and gives a new one its numbers. It joins the caller's transaction.
/// A line cancelled leaves the DAV's pending deliveries too, and a new one joins them.
/// A replica takes its source's place, and cancels the source's deliveries.
/// `aberto` tells how the stored document, or a replica's source, stood when it was opened: one that somebody changed
/// since is refused.
void vnd_GravaDav(Banco& banco, tve_Venda& venda, const VersaoDeDocumento& aberto = {});

/// An issued DAV may be changed; elsewhere it is replaced by a replica.
bool DavEmitidoAlteravel();
/// Ends the operation for one that was sold, cancelled or replaced.
void ExigeDavAlteravel(Banco& banco, int dav);

/// Whether the DAV `d` of `davpre` may be replicated: it was issued, or the sale that finished it was cancelled.
inline const Sql davReplicavel =
    "(d.posicao = 'E' OR d.posicao = 'F' AND EXISTS (SELECT FROM venda WHERE codigo = d.nvenda AND cancelado IS NOT NULL))";

/// Cancels an open or issued DAV with its deliveries; throws for any other. It joins the caller's transaction.
void vnd_CancelaDav(Banco& banco, int dav, int supervisor);

/// The DAVs of a cancelled sale that another sale has sold too, as a till off-line may, are that one's from now on.
void vnd_PassaDavsAOutraVenda(Banco& banco, int cancelada);

/// An open DAV becomes issued; any other stays as it is.
void AtuPosicaoEmitido(Banco& banco, int dav);

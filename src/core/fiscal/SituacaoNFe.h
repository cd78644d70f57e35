#pragma once

#include <QString>

/// `fc_nf.nfe_sit`; empty until the authority has answered.
namespace SituacaoNFe {
inline const QString autorizada = "A", cancelada = "C", inutilizada = "I", denegada = "D", rejeitada = "R";
/// In SQL, of an invoice that was sent: the authority may hold it, and has not said.
inline const QString emDuvida = "coalesce(trim(nfe_sit), '') = '' AND (nfe_lot > 0 OR ambiente IS NOT NULL)";
} // namespace SituacaoNFe

#pragma once

#include <QString>

/// `fc_nf.nfe_sit`; empty until the authority has answered.
namespace SituacaoNFe {
inline const QString autorizada = "A", cancelada = "C", inutilizada = "I", denegada = "D", rejeitada = "R";
/// In SQL, of an invoice that was sent: the authority may hold it, and has not said.
inline const QString emDuvida = "coalesce(trim(nfe_sit), '') = '' AND (nfe_lot > 0 OR ambiente IS NOT NULL)";
/// In SQL, what a list says of the invoice `n`: that letter or, for an NF-e without one, why it has none.
inline const QString naLista = R"((CASE WHEN n.modelo = '55' AND coalesce(trim(n.nfe_sit), '') = ''
                                        THEN CASE WHEN trim(n.nfe_key) <> '' THEN 'Sem resposta' ELSE 'Não enviada' END
                                        ELSE n.nfe_sit END))";
} // namespace SituacaoNFe

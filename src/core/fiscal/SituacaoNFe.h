#pragma once

#include <QString>

/// `fc_nf.nfe_sit`; empty until the authority has answered.
namespace SituacaoNFe {
inline const QString autorizada = "A", cancelada = "C", inutilizada = "I", denegada = "D", rejeitada = "R";
/// In SQL, of the invoice `n`: it was sent, and the authority may have got it.
inline const QString enviada = "(n.nfe_lot > 0 OR n.ambiente IS NOT NULL)";
/// And has not said what it made of it.
inline const QString emDuvida = "coalesce(trim(n.nfe_sit), '') = '' AND " + enviada;
/// Why an NF-e has no such letter, as `naLista` says it.
inline const QString semResposta = "Sem resposta", naoEnviada = "Não enviada";
/// In SQL, what a list says of the invoice `n`: that letter or, for an NF-e without one, why it has none.
inline const QString naLista = QString("(CASE WHEN n.modelo = '55' AND coalesce(trim(n.nfe_sit), '') = '' "
                                       " THEN CASE WHEN %1 THEN '%2' ELSE '%3' END ELSE n.nfe_sit END)")
                                   .arg(enviada, semResposta, naoEnviada);
} // namespace SituacaoNFe

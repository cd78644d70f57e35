#pragma once

#include <QString>

/// `fc_nf.nfe_sit`; empty until the authority has answered.
namespace SituacaoNFe {
inline const QString autorizada = "A", cancelada = "C", inutilizada = "I", denegada = "D", rejeitada = "R";
/// In SQL, of the invoice `n`: it was sent, and the authority may have got it.
inline const QString enviada = "(n.nfe_lot > 0 OR n.ambiente IS NOT NULL)";
/// And has not said what it made of it.
inline const QString emDuvida = "coalesce(trim(n.nfe_sit), '') = '' AND " + enviada;
/// In SQL, what a list says of the invoice `n`: that letter or, for an NF-e without one, why it has none.
inline const QString naLista = R"((CASE WHEN n.modelo = '55' AND coalesce(trim(n.nfe_sit), '') = ''
                                        THEN CASE WHEN )"
    + enviada + R"( THEN 'Sem resposta' ELSE 'Não enviada' END
                                        ELSE n.nfe_sit END))";
} // namespace SituacaoNFe

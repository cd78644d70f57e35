#pragma once

#include <QString>

/// `fc_nf.nfe_sit`; empty until the authority has answered.
namespace SituacaoNFe {
inline const QString autorizada = "A", cancelada = "C", inutilizada = "I", denegada = "D", rejeitada = "R";
}

#pragma once

#include <QStringList>

/// `davpre.posicao`, of a DAV or a pre-sale. Each of its lines is `finalizado` or `cancelado`.
namespace PosicaoDav {
inline const QString aberto = "A", emitido = "E", liberado = "V";
inline const QString finalizado = "F", cancelado = "C", devolvido = "D", pendente = "P";
inline const QString substituido = "L", replicado = "R"; ///< Another DAV took its place.
/// What a till may pick up.
inline const QStringList emAberto{aberto, emitido, liberado};
} // namespace PosicaoDav

#pragma once

#include "core/fiscal/CodigosDaNota.h"

#include <QStringList>

/// `compra.posicao`. The header of a locked one cannot be changed; locking and cancelling are done elsewhere.
namespace PosicaoCompra {
inline const QString arquivada = "A", travada = "I", finalizada = "F", cancelada = "C";
}

/// The models, which `compra.refcia` begins with, that the entry book does not take. Earlier versions wrote NT for 99,
/// which is no invoice.
inline const QString modeloOutros = "99";
inline const QStringList modelosForaDoLivroDeEntradas{"00", modeloNFCe, modeloOutros, "NT"};

/// `compra.ratfretec`.
namespace RateioFrete {
inline const QString valor = "V", peso = "P", quantidade = "Q";
}

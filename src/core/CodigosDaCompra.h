#pragma once

#include <QString>

/// `compra.posicao`. The header of a locked one cannot be changed; locking and cancelling are done elsewhere.
namespace PosicaoCompra {
inline const QString arquivada = "A", travada = "I", finalizada = "F", cancelada = "C";
}

/// `compra.ratfretec`.
namespace RateioFrete {
inline const QString valor = "V", peso = "P", quantidade = "Q";
}

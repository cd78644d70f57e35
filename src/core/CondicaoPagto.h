#pragma once

#include <QString>

/// A plan's `modalidade`, and the `condicao` of a DAV or an order.
namespace Modalidade {
inline const QString aVista = "V", aPrazo = "P";
}

/// How a till's sale is paid. Its `condicao` stores the number.
enum class CondicaoPagto { Indefinida = 0, AVista = 1, APrazo = 2 };

/// What a stored `condicao` says, whoever wrote it.
CondicaoPagto CondicaoGravada(const QString& condicao);

/*
 * Two-character item type codes, kept as text with their leading zero.
 */
#pragma once

#include <QString>

/// `estoque.tipo`.
namespace TipoDeItem {
inline const QString revenda = "00", materiaPrima = "01", embalagem = "02", produtoAcabado = "04", servico = "09";
}

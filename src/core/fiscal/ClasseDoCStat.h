#pragma once

#include <QString>

/// What the authority made of a note, as `fisco_ClasseDoCStat` answers it and `eventos_nfce.registro` has it.
namespace ClasseDoCStat {
inline const QString autorizada = "V", cancelada = "C", inutilizada = "I", denegada = "D", pendente = "P";
}

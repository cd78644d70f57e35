#pragma once

#include <QString>

/// The customer code of a consumer without registration.
inline constexpr int consumidorSemCadastro = 999999;

/// `cliente.posicao`.
namespace PosicaoCliente {
inline const QString liberado = "L", bloqueado = "B";
}

#pragma once

#include "platform/Formatos.h"

/// The customer code of a consumer without registration.
inline constexpr int consumidorSemCadastro = 999999;

/// A customer's credit limit on a paper, where 0 would read as if he could buy nothing.
inline QString LimiteImpresso(Currency limite)
{
    return CurrToStr2(limite) + (limite == 0 ? " (não definido)" : "");
}

/// `cliente.posicao`.
namespace PosicaoCliente {
inline const QString liberado = "L", bloqueado = "B";
}

#pragma once

#include "platform/Formatos.h"

/// The customer code of a consumer without registration.
inline constexpr int consumidorSemCadastro = 999999;

/// A customer's credit limit as it is read, where 0 alone would mean that he could buy nothing.
inline QString LimiteImpresso(Currency limite)
{
    return CurrToStr2(limite) + (limite == 0 ? " (sem limite)" : "");
}

/// `cliente.posicao`.
namespace PosicaoCliente {
inline const QString liberado = "L", bloqueado = "B";
}

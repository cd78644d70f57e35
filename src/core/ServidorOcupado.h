#pragma once

#include "platform/Banco.h"

/// Whether the failure is only another workstation's lock, which is no reason to alarm anybody.
inline bool ServidorOcupado(const std::exception& falha)
{
    const auto* erro = dynamic_cast<const ErroSQL*>(&falha);
    return erro && erro->ocupado();
}

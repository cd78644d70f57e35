#pragma once

#include "offline/BaseOffLine.h"

/// The registers of `ultreg` that name an operation whose central side is in doubt. The next export settles it.
namespace DuvidaCentral {
inline constexpr auto vendaComCredito = "DUVIDA_VENDA", recebimento = "DUVIDA_RECEB", devolucao = "DUVIDA_DEVOL";
}

inline bool HaDuvidaCentral(BaseOffLine& base)
{
    using namespace DuvidaCentral;
    return std::ranges::any_of(std::array{vendaComCredito, recebimento, devolucao},
                               [&](const char* registro) { return base.LeUltreg(registro) != 0; });
}

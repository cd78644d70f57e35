#pragma once

#include <optional>

/// For the purchasing columns in which "none" is NULL and not 0.
inline std::optional<int> NuloSeZero(int codigo)
{
    return codigo == 0 ? std::nullopt : std::optional(codigo);
}

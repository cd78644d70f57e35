#pragma once

#include "core/forms/Edits.h"

/// An amount that is only read. Unlike a `TVisor`, it keeps the decimals that it does not show.
class TVisorNum : public TEditNum {
public:
    explicit TVisorNum(const Opcoes& opcoes = {})
        : TEditNum(opcoes)
    {
        setReadOnly(true);
        setFocusPolicy(Qt::NoFocus);
    }
};

/// A code of up to that many digits.
class TEditDigitos : public TAlignEdit {
public:
    explicit TEditDigitos(int digitos)
        : TAlignEdit({.maximo = digitos, .numerico = true, .codigo = true})
    {
        SetLargura(std::max(digitos, 6) + 1);
    }
};

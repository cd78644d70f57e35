#pragma once

#include "offline/Caixa.h"

/// The whole program, wired together.
class Aplicacao {
public:
    /// Takes the program from its folder to a logged-in operator. False when it must end; the operator knows why.
    bool parte();

private:
    bool carrega();

    std::unique_ptr<Caixa> m_caixa;
};

#pragma once

#include "offline/support/TesteComCaixa.h"
#include "pos/Pdv.h"

/// An idle, on-line till of the demonstration shop, with the register open and no fiscal document.
class TesteComPdv : public TesteComCaixa {
protected:
    explicit TesteComPdv(int produtos = LojaDemonstracao().produtos);

    Pdv pdv{caixa};
};

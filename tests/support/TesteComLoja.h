#pragma once

#include "schema/Demonstracao.h"
#include "support/TesteComBanco.h"

/// A test whose database has the tables, the routines and the reference rows, and no shop.
class TesteComEsquema : public TesteComBanco {
protected:
    TesteComEsquema();
};

/// A test in the demonstration shop, whose rows docs/database.md lists, with the cashier logged in.
/// Its config.ini names the database and the store and turns no switch on.
class TesteComLoja : public TesteComBanco {
protected:
    /// The password of the supervisor and of the cashier.
    static inline const QString senhaDaLoja = "1234";

    /// A benchmark may ask for more products.
    explicit TesteComLoja(int produtos = LojaDemonstracao().produtos);

    void entraComo(int usuario);
};

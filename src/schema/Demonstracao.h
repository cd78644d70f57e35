#pragma once

#include "platform/Banco.h"

/// The invented shop that docs/database.md describes.
struct LojaDemonstracao {
    static constexpr int filial = 1;
    static constexpr int supervisor = 1;
    static constexpr int caixa = 2;

    QString senha;      ///< Of both users.
    int produtos = 200; ///< From 20 to 999,998.
};

/// Fills a database that has the schema and no shop yet; any other is refused.
void CriaLojaDemonstracao(Banco& banco, const LojaDemonstracao& loja);

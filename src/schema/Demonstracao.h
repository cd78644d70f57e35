#pragma once

#include "platform/Banco.h"

#include <QMap>

/// The invented shop that docs/database.md describes.
struct LojaDemonstracao {
    static constexpr int filial = 1;
    static constexpr int supervisor = 1;
    static constexpr int caixa = 2;
    static constexpr int menosProdutos = 20;
    static constexpr int maisProdutos = 999'998;

    QString senha; ///< Of both users.
    int produtos = 200;
};

/// Fills a database that has the schema and no shop yet; any other is refused.
void CriaLojaDemonstracao(Banco& banco, const LojaDemonstracao& loja);

/// Its accountant, and the city of its new customers.
QMap<QString, QString> ParametrosDaDemonstracao();

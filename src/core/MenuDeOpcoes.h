#pragma once

#include <QString>

#include <functional>
#include <vector>

struct OpcaoDeMenu {
    QString titulo;
    std::function<void()> acao;
    bool visivel = true;
};

/// Offers the visible options and runs the one chosen, if any.
void AbreMenuDeOpcoes(const QString& titulo, std::vector<OpcaoDeMenu> opcoes);

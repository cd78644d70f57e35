#pragma once

#include <QString>

#include <string_view>

// Lists of field names and of codes are written as one text, separated by blanks.

/// Calls the routine with each name.
void ParaCadaNome(std::string_view nomes, const auto& acao)
{
    while (!nomes.empty()) {
        const std::string_view nome = nomes.substr(0, nomes.find(' '));
        nomes.remove_prefix(std::min(nome.size() + 1, nomes.size()));
        if (!nome.empty())
            acao(nome);
    }
}

/// Whether the code is in the list; an empty code is in none.
bool EstaEntre(const QString& codigo, std::string_view codigos);

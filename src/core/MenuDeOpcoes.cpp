/*
 * Titled actions become a choice for the operator, and the one chosen is run; giving up runs
 * nothing.
 */
#include "core/MenuDeOpcoes.h"

#include "core/Operador.h"

void AbreMenuDeOpcoes(const QString& titulo, std::vector<OpcaoDeMenu> opcoes)
{
    // Hidden options leave before the titles are collected, so that the answered index fits this
    // list too.
    std::erase_if(opcoes, [](const OpcaoDeMenu& opcao) { return !opcao.visivel; });
    Escolha escolha{.titulo = titulo};
    for (const OpcaoDeMenu& opcao : opcoes)
        escolha.opcoes << opcao.titulo;
    if (const auto escolhida = EscolheOpcao(escolha))
        opcoes.at(escolhida->indice).acao();
}

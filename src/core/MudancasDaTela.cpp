/*
 * Two parallel lists are compared by their parameter text, and the unchanged columns are dropped.
 */
#include "core/MudancasDaTela.h"

Atribuicoes ColunasMudadas(const Atribuicoes& lidas, Atribuicoes editadas)
{
    auto lida = lidas.begin();
    // The iterator moves on once for each edited column, so `lidas` must not be the shorter list.
    std::erase_if(editadas, [&](const Atribuicao& editada) {
        return qstrcmp((lida++)->valor.dados(), editada.valor.dados()) == 0;
    });
    return editadas;
}

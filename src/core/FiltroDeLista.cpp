/*
 * Turns a filter as filled in into the condition for the list's query.
 */
#include "core/FiltroDeLista.h"

Sql FiltroEscolhido::condicao() const
{
    using enum FiltroDeLista::Pede;
    if (filtro.condicaoDoTexto)
        return filtro.condicaoDoTexto(texto);
    Parametros valores;
    if (filtro.pede == Valores)
        valores = {valorInicial, valorFinal};
    else if (filtro.pede == Texto)
        valores = {texto};
    else if (filtro.pede != Nada)
        valores = {codigo};
    // The filter's own values come after the typed ones, so they start at `$3` after two, `$2`
    // after one and `$1` after none.
    std::ranges::copy(filtro.condicao.parametros(), std::back_inserter(valores));
    return Sql(filtro.condicao.texto(), valores);
}

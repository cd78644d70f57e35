/*
 * Clears a shared flag, runs the preview and answers whether `AnotaImpressao` set it meanwhile.
 */
#include "core/VisualizacaoImpressa.h"

#include "core/Impressao.h"

namespace {

bool imprimiu = false;

} // namespace

bool VisualizarEImprimir(const Impresso& impresso)
{
    imprimiu = false;
    VisualizarRelatorio(impresso);
    return imprimiu;
}

void AnotaImpressao()
{
    imprimiu = true;
}

#pragma once

#include "platform/relatorio/Impresso.h"

/// As `VisualizarRelatorio`; answers whether the document was also printed or saved.
bool VisualizarEImprimir(const Impresso& impresso);

/// Notes that a document was sent to a printer, or saved from its preview.
void AnotaImpressao();

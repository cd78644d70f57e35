#pragma once

#include "core/Impressao.h"
#include "platform/relatorio/Exportacao.h"

/// As `VisualizarRelatorio`; the preview also saves the contents as RTF or as a spreadsheet.
void VisualizarRelatorioExportavel(const Impresso& impresso, const DocumentoExportavel& conteudo);

/// For the preview: the contents of the document being shown; null when it can only be saved as a PDF.
const DocumentoExportavel* ConteudoEmVisualizacao();

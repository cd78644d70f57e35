/*
 * Lends the preview the exportable contents while it is open, through a pointer that is put back
 * on return or exception.
 */
#include "core/ImpressaoExportavel.h"

#include <QScopedValueRollback>

namespace {

const DocumentoExportavel* emVisualizacao = nullptr;

} // namespace

void VisualizarRelatorioExportavel(const Impresso& impresso, const DocumentoExportavel& conteudo)
{
    const QScopedValueRollback<const DocumentoExportavel*> emUso(emVisualizacao, &conteudo);
    VisualizarRelatorio(impresso);
}

const DocumentoExportavel* ConteudoEmVisualizacao()
{
    return emVisualizacao;
}

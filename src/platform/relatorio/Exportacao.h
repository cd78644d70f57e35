#pragma once

#include "platform/relatorio/Listagem.h"

/// A report's contents without its layout, for programs that edit it: some lines, a table, and some more lines.
struct DocumentoExportavel {
    QString titulo;
    QStringList cabecalho;
    Listagem tabela; ///< Its groups and totals are not worked out.
    QStringList rodape;
};

QByteArray ParaRtf(const DocumentoExportavel& documento);

/// An .xlsx workbook of one sheet, whose numbers can be calculated with.
QByteArray ParaPlanilha(const DocumentoExportavel& documento);

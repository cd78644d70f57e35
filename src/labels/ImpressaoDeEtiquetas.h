#pragma once

#include "labels/Fontes.h"

/// One print in a layout of the shop's own.
struct PedidoDeEtiquetas {
    int layout = 0;
    QString fonte; ///< A `FonteDoLayout`.
    QList<RegistroDeEtiqueta> registros;
    int coluna = 1; ///< Where the first label goes on a sheet.
    int linha = 1;
    bool direto = false; ///< Without a preview.
    int copias = 1;
    QString impressora; ///< For a layout that names none; empty for the default printer.
    QDateTime momento;  ///< Of the promotions; null for now.
};

/// Previews or prints a drawn layout, or writes a template to its label printer. It changes nothing in the database.
/// Answers false when the operator only looked at the preview. Any other failure to print throws, or ends with a
/// warning.
bool etiq_ImprimeEtiquetas(Banco& banco, const PedidoDeEtiquetas& pedido);

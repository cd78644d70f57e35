#pragma once

#include "labels/Layout.h"

// A label printer is sent a template, written in its own language, with the records' values put in.

/// One line of a template, for that record.
QString etiq_InterpretaLinha(const QString& linha, const Linha& registro);

/// The template once for each record, or for each group of records when it has "->NEXT;" lines.
QStringList PreencheModelo(const QStringList& modelo, const Resultado& registros);

/// Fills the layout's template and writes it to the layout's device, which is opened only when all the text is ready.
void EnviaModeloPreenchido(const Layout& layout, const Resultado& registros);

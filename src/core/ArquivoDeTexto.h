#pragma once

#include <QString>

#include <functional>

/// Shows a text file in the system's editor. When none opens, the operator is told where the file is.
void AbreArquivoDeTexto(const QString& arquivo);

/// Replaces the editor by a routine that answers whether it opened the file.
void DefineEditorDeTexto(std::function<bool(const QString& arquivo)> editor);

#pragma once

#include <QString>

#include <functional>

/// Shows a text file in the system's editor or, when there is none, in a message.
void AbreArquivoDeTexto(const QString& arquivo);

/// Replaces the editor by a routine that answers whether it opened the file.
void DefineEditorDeTexto(std::function<bool(const QString& arquivo)> editor);

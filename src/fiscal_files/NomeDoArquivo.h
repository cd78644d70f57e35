#pragma once

#include <QString>

/// Ends the operation unless that name, which somebody typed, is a text file's. What stands under it is replaced, and
/// may be the till's only copy of a day.
void ExigeArquivoDeTexto(const QString& arquivo);

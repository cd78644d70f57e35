#pragma once

#include <QString>

/// The reversible substitution that keeps casual eyes and editors off settings, rights and check codes. It is not
/// encryption. A character maps the same wherever it stands, so a scrambled piece can be searched for in a scrambled
/// whole, and the result is as fit for an INI file or a dBASE column as the text was.
QString EmbaralhaTexto(const QString& texto, int deslocamento = 0);
QString DesembaralhaTexto(const QString& texto, int deslocamento = 0);

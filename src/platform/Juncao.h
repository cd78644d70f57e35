#pragma once

#include <QStringList>

/// The parts that are not blank, with the separator between them.
inline QString JuntaPreenchidos(QStringList partes, const QString& separador)
{
    partes.removeIf([](const QString& parte) { return parte.trimmed().isEmpty(); });
    return partes.join(separador);
}

/// The text, trimmed, after its caption or separator; nothing when it is blank.
inline QString SeHouver(const QString& prefixo, const QString& texto)
{
    return texto.trimmed().isEmpty() ? QString() : prefixo + texto.trimmed();
}

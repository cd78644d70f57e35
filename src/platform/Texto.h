#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

/// The digits 0 to 9 of a text, in order.
QString soNumero(QStringView texto);

/// Whether the text is one or more digits and nothing else.
bool SoTemDigitos(QStringView texto);

/// The text filled on the right up to the width; a longer one keeps its leftmost characters.
QString rStr(int largura, const QString& texto, QChar enchimento = u' ');

/// The text filled on the left up to the width; a longer one keeps its leftmost characters.
QString lStr(int largura, const QString& texto, QChar enchimento = u' ');

/// A number with zeros on the left up to the width; a longer one is kept whole.
QString ComZeros(int largura, qint64 numero);

/// Plain ASCII: accents are taken off, "º", "ª" and "&" become letters, anything else unprintable is dropped.
QString RetiraAcentos(const QString& texto);

/// The pieces between the separators, empty ones included; an empty text has none.
QStringList QuebraTexto(const QString& texto, const QString& separador);

/// Windows-1252, one byte a character; what it cannot hold becomes "?".
QByteArray Para1252(QStringView texto);
QString De1252(QByteArrayView bytes);

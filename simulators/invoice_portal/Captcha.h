#pragma once

#include <QString>

/// Five random digits, capitals and small letters.
QString SorteiaCaptcha();

/// A GIF that shows such a text.
QByteArray ImagemDoCaptcha(const QString& texto);

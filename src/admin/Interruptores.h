#pragma once

#include <QString>

/// Whether that key of `config.ini` is a switch. Any other may hold a yes or an N as its text.
bool EhInterruptor(const QString& chave);

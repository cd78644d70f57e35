#pragma once

#include "app/caixa_automatico/Pane.h"

#include <QStringList>

/// Runs the real `pdv` to its end with caixa_automatico/ preloaded, and answers the lines that it reported. The
/// variable says who works its keys, and at what.
QStringList ExecutaPdvComPane(Pane pane, int ponto, const QString& variavel, const QString& valor);

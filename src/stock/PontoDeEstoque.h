#pragma once

#include <QStringList>

/// Asks where goods go, or come from, that were brought without a place. Giving up ends the operation.
QString est_SolicitaPontoDeEstoque(const QStringList& locais, const QString& titulo = "Ponto de Estoque Destino");

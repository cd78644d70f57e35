#pragma once

#include "nfce/document/Configuracoes.h"

/// Leaves the request in the Integrador's input folder and waits for the answer with its session number, whose file
/// then moves to the log folder.
QString ComunicarIntegrador(const TDfeIntegrador& integrador, const QString& pedido, const QString& pastaLog,
                            const QString& pastaLogErro);

/// The authority's reply inside an answer.
QString DecodificarRetornoIntegrador(const QString& resposta, const QString& pastaLogErro);

QString NomeDeLogDoIntegrador(const TDfeIntegrador& integrador, const QString& tipo);

#pragma once

#include "nfce/document/danfce/Serializador.h"
#include "platform/relatorio/Impresso.h"

/// How the roll is laid out, in millimetres and points.
struct ModeloDeDanfce {
    double largura;
    double margem;
    double fonte;
    double ladoDoQrCode;
    QStringList blocos; ///< From top to bottom.
    QImage logotipo;
    int colunasDaCaixa = 68; ///< Where the additional information was cut into lines.
};

/// One note in the published layout of the DANFE NFC-e.
Impresso DesenhaCupomDanfce(const LinhaDoRelatorio& nota, const ModeloDeDanfce& modelo);

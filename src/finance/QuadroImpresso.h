#pragma once

#include "core/Impressao.h"

// What the boleto, the duplicata and the payment book are made of.

inline const EstiloTexto estiloADireita{.alinhamento = Qt::AlignRight};
inline const EstiloTexto estiloEmDestaque{.pontos = 10, .negrito = true, .alinhamento = Qt::AlignRight};

struct CampoImpresso {
    double largura;
    QString legenda;
    QString valor;
    EstiloTexto estilo;
};

/// A row of captioned boxes below what the band holds.
void AdicionaCampos(Banda& banda, double altura, const QList<CampoImpresso>& campos);

void VisualizaOuImprime(const Impresso& impresso, bool visualizar, const DestinoImpressao& destino = {});

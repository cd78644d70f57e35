#pragma once

#include <QString>

/// The edition of the tax authority's integration manual. Layout 4.00 is `vm60`.
enum TVersaoManual { vm50, vm50a, vm50b, vm60 };

/// The authority's schema package. Layout 4.00 is `pl_009`.
enum TVersaoEsquema : int {
    pl_006n,
    pl_006p,
    pl_006q,
    pl_006r,
    pl_007a,
    pl_008a,
    pl_008b,
    pl_008c,
    pl_008d,
    pl_008e,
    pl_008f,
    pl_008g,
    pl_008h,
    pl_008i,
    pl_008i1,
    pl_009
};

enum TAmbienteKind { akProducao, akHomologacao };

QString VersaoEsquemaParaTexto(TVersaoEsquema versao); ///< "pl_009"
QString VersaoManualParaTexto(TVersaoManual versao);   ///< "6.0"
TVersaoManual TextoParaVersaoManual(const QString& texto);
QString VersaoLayoutDoManual(TVersaoManual versao); ///< "4.00"

/// Throws for pl_008b to pl_008f, which no manual describes.
TVersaoManual VersaoManualDoEsquema(TVersaoEsquema versao);

QString AmbienteParaTpAmb(TAmbienteKind ambiente); ///< "1" production, "2" homologation.

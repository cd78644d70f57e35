#pragma once

#include "nfce/document/Versoes.h"
#include "nfce/document/leiaute/EscritorXml.h"

/// The note as that schema version lays it out: infNFe, followed by infNFeSupl when its part holds data, with no
/// declaration, namespace or line break. On the way it computes the access key into Id_A03, cNF_B03 and cDV_B23.
QString ConverterAuto(TDfeXMLDataSetNFCe& nota, TVersaoEsquema versao);

/// The det element of each item.
void ConvPartItens(EscritorXml& xml, TVersaoEsquema versao);

/// The tax groups of the current item, each chosen by its situation code; an unknown code writes no group.
void ConvImposto(EscritorXml& xml, TVersaoEsquema versao);

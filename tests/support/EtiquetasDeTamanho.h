#pragma once

#include "core/Configuracao.h"

/// Products have sizes and colours, each with a label of the shop's own.
inline void LigaEtiquetasDeTamanho()
{
    GravaConfig({{"Est_GradeCor", "TRUE"},
                 {"Grd_CodInicial", "9"},
                 {"Grd_Item1", "2"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "8"},
                 {"Grd_Grade2", "2"},
                 {"Grd_Cor1", "10"},
                 {"Grd_Cor2", "3"}});
}

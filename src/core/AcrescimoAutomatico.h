#pragma once

#include "core/Configuracao.h"

/// The percentage that the shop adds to each sale by itself, such as a bar's service; 0 for none.
inline Currency AcrescimoAutomatico()
{
    return tConfig::BarRestPerguntaSeTemAcres() ? 0 : std::max<Currency>(tConfig::PdvAcresAuto(), 0);
}

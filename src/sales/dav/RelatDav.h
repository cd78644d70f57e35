#pragma once

#include "platform/Banco.h"
#include "platform/relatorio/Impresso.h"

/// What a DAV's prints show: a row for each line, with the DAV, its customer and its store on every one.
Resultado DadosDoDav(Banco& banco, int dav);

/// The product's name with its packaging, size, colour and lot, from one of those rows.
QString NomeDoItemDoDav(const Linha& linha);

Impresso RelatDavA4(const Resultado& dados);
Impresso RelatDavA5(const Resultado& dados);

#pragma once

#include "platform/Banco.h"
#include "platform/relatorio/Banda.h"

/// What advertises today's promotions at the end of a DAV: a heading and a frame for each. Empty when there are none,
/// or the shop does not want it.
QList<Banda> BlocoDePromocoes(Banco& banco, int dav);

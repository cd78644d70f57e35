#pragma once

#include "platform/Banco.h"

/// Writes a store's package from the central database, then its stamp and the fiscal printers' codes. A till with no
/// shared folder gets the tables straight away, even while it runs. Returns the folder it was published in.
QString PublicaPacoteOffLine(Banco& banco, int filial);

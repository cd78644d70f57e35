#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"

/// Books each Z reduction file of the program folder that is not booked yet, whole or not at all.
void ExportaReducoesZ(Banco& banco, BaseOffLine& base);

/// Whether the printer's last day was reduced since the last export.
bool HaReducaoPorExportar(BaseOffLine& base);

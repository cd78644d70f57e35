#pragma once

#include "platform/Banco.h"

/// Books each Z reduction file of the program folder that is not booked yet, whole or not at all.
void ExportaReducoesZ(Banco& banco);

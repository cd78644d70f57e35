#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"

/// Copies the fiscal printer's documents that are new, or were stamped since they were last copied.
void ExportaEcfOp(Banco& banco, BaseOffLine& base);

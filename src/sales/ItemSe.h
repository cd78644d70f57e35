#pragma once

#include "platform/Banco.h"

// Each ends the operation, for a record that is being deleted.

/// A DAV, a sale or an order tells which vehicle or animal it served.
void ExigeItemSeSemDocumentos(Banco& banco, int item);
void ExigeTipoSemItensSe(Banco& banco, int tipo);

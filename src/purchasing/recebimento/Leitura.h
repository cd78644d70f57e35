#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// A stored purchase, with the totals it declared. One that does not exist warns and ends the operation.
Recebimento CarregaRecebimento(Banco& banco, int compra);

/// The current store's purchases that can still be finished, as a condition on `compra`.
Sql ComprasEmAberto();

#pragma once

#include "platform/Banco.h"

/// Previews how much of a product each customer bought in the period, the largest buyer first.
void RelatMaioresConsumidores(Banco& banco, int produto, QDate inicio, QDate fim);

/// Previews a stored sale as a receipt, or as an order where orders have a layout of their own.
void ImprimeImagemVenda(Banco& banco, int venda);

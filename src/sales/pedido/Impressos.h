#pragma once

#include "core/Impressao.h"
#include "platform/Banco.h"

/// Previews an order with its delivery stub, or prints it at that destination. In a layout of the shop's own it
/// takes a till sale too.
void ImprimePedido(Banco& banco, int venda, bool visualizar, const DestinoImpressao& destino = {});

/// Previews a consignment note.
void ImprimeConsignacao(Banco& banco, int consignacao);

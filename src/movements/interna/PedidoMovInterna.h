#pragma once

#include "movements/interna/MovInterna.h"

// A movement that receives a purchase order. Everything is compared in stock units.

/// Replaces the lines by what the order has still to receive, and links the order.
void ImportaPedidoDeCompra(Banco& banco, MovInterna& movimento, int pedido);

/// Shows how the lines differ from the linked order and asks whether to go on; No ends the operation.
void AnalisaPedido(Banco& banco, const MovInterna& movimento);

/// Gives the linked order its position, when the movement has any of its products. Call it last in the transaction.
void AtualizaPedidoRecebido(Banco& banco, const MovInterna& movimento);

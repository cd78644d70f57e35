#pragma once

#include "pos/Pdv.h"

/// Ends with a warning unless the sale has an item with that number that is not cancelled yet.
void ExigeItemNaVenda(Caixa& caixa, int numero);

/// Cancels the item with that number, by a supervisor where the shop wants one. The product's other lines go back to
/// the price of the quantity that is left, and a DAV's line takes its share of the DAV's discount with it.
void CancelaItem(Pdv& pdv, int numero);

/// For whoever gives up a receipt whose closing failed: the customer's money may lie in the drawer. Empty for any
/// other.
QString AvisoDoRecebimentoNaoSalvo(const Caixa& caixa);

/// Gives the open sale up, after asking, with the supervisor and the reason that the shop wants, and returns to idle.
void CancelaVendaAberta(Pdv& pdv);

/// Gives the open sale up, asking nothing, and returns to idle. Its "NN" row stays, to be exported as cancelled.
void DescartaVendaAberta(Pdv& pdv, const QString& motivo);

/// Writes on an unfinished sale who gave it up and why.
void MarcaVendaAbandonada(Caixa& caixa, int venda, int supervisor, const QString& motivo);

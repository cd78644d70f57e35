#pragma once

#include "pos/Pdv.h"

// The sale's side of the fiscal coupon. Without one they do nothing; what the printer refuses ends the operation.

/// Whether the items go on a fiscal coupon. Those of a return never do.
bool VendaNoEcf(const Caixa& caixa);

void ConfereEcfParaItem(Pdv& pdv);
/// Leaves in the item's subtotal what the printer charged for it.
void VendeItemNoEcf(Pdv& pdv, ItemDbf& item);
void CancelaItemNoEcf(Pdv& pdv, int numero);
void CancelaCupomDaVenda(Pdv& pdv);

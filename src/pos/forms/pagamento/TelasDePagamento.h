#pragma once

#include "pos/Pdv.h"

/// Shows the payment form, and closes the sale or the receipt when it was paid. A receipt comes with `subtotal`,
/// `descAcres` (its fines and interest) and `total` set, and its instalments selected in `ControleRecebimento`.
void MostraFormaPagto(Pdv& pdv);

/// Registers the dialogs that the payment and the closing open.
void RegistraTelasDePagamento();

#pragma once

#include "pos/Pdv.h"

/// The number after the highest of the till's series, here or at the server. -1 when that lies below `guardado`, the
/// next number that nfce.ini keeps: some note is then unaccounted for.
int ProximoNumeroNFCe(Caixa& caixa, int guardado);

/// Whether the saved sale gets an NFC-e: by the shop's setting, or else by asking. One that has a number already does,
/// and one of services alone never does.
bool QuerNFCe(Caixa& caixa);

/// Issues the saved sale's NFC-e, unless that was done, always under the first number that it was given. True when it
/// is authorised or kept in contingency.
[[nodiscard]] bool EmiteNFCeDaVenda(Pdv& pdv, const QString& infCpl);

/// Closes the sale's coupon, for as long as the cashier wants to try.
[[nodiscard]] bool FechaCupomDaVenda(Pdv& pdv);

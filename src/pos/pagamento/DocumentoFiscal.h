#pragma once

#include "pos/Pdv.h"

/// The till's series, as nfce.ini has it now. Without one it throws.
void LeSerieDaNFCe(Caixa& caixa);

/// The number after the highest of the till's series, here or at the server. When that lies below `guardado`, the next
/// number that nfce.ini keeps, some note is unaccounted for, and the operation ends with a warning; unless the highest
/// was refused because another program had used it, and `guardado` is where that one stopped.
int ProximoNumeroNFCe(Caixa& caixa, int guardado);

/// Whether sales made here may get an NFC-e.
bool EmiteNFCeNesteCaixa(const Caixa& caixa);

/// Whether the saved sale gets an NFC-e: by the shop's setting, or else by asking. One that has a number already does,
/// and one of services alone never does.
bool QuerNFCe(Caixa& caixa);

/// Issues the saved sale's NFC-e, unless that was done, always under the first number that it was given. True when it
/// is authorised or kept in contingency.
[[nodiscard]] bool EmiteNFCeDaVenda(Pdv& pdv, const QString& infCpl);

/// Closes the sale's coupon, for as long as the cashier wants to try.
[[nodiscard]] bool FechaCupomDaVenda(Pdv& pdv);

#pragma once

#include <QString>

/// `estoque.iat`: what becomes of the fraction of a cent in a line of the fiscal coupon.
namespace Iat {
inline const QString arredonda = "A", trunca = "T";
}
